import { asRecord, isObject, type WireRecord } from "../wire/fields";
import { unrecognisedAnswer } from "./answer";

export interface ListPage {
  items: unknown[];
  nextCursor: string | null;
  /** The service pages this list by cursor, even when there is no next page. */
  hasCursor: boolean;
  data: WireRecord;
}

/** Lists come bare or in an envelope, under "items" or, in older answers, under a name of their own. */
export function readListPage(answer: unknown, listKeys: string[] = []): ListPage {
  const envelope = asRecord(answer);
  const unwrapped = envelope && "data" in envelope ? envelope.data : answer;
  if (Array.isArray(unwrapped)) return { items: unwrapped, nextCursor: null, hasCursor: false, data: {} };

  const data = asRecord(unwrapped) ?? {};
  const lists = [data.items, ...listKeys.flatMap((key) => [data[key], envelope?.[key]])];
  return {
    items: lists.find(Array.isArray) ?? [],
    nextCursor: typeof data.next_cursor === "string" && data.next_cursor ? data.next_cursor : null,
    hasCursor: "next_cursor" in data,
    data,
  };
}

/** For a 200 without the expected list: an empty answer is an empty list, anything else is a failure. */
export function rejectUnrecognisedAnswer(answer: unknown, url: string): void {
  const isEmpty =
    answer === null || answer === undefined || (isObject(answer) && !Object.keys(answer).length);
  if (!isEmpty) throw unrecognisedAnswer(answer, url);
}
