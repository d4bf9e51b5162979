import { type QueryClient, useInfiniteQuery } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { getApiTarget, getTeamApiBase } from "@/shared/config/apiBase";
import { recordIn } from "@/shared/lib/http/answer";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { requestWithAuthSession } from "@/shared/lib/session/requestWithAuthSession";
import { asNumber, asRecord, parseList } from "@/shared/lib/wire/fields";
import { filledText, type Parsed, personId, record, url, whole } from "@/shared/lib/wire/record";

interface PhoneBookPage {
  entries: PhoneBookEntry[];
  total: number;
}

const PAGE_SIZE = 200;
/** A search looks no further than this. */
const SEARCHED_ENTRIES = 1000;
const KEY = ["phonebook"];

const parseAccount = record({
  id: personId("id"),
  name: filledText("name").orNull,
  avatarUrl: url("avatar_url").orNull,
});

/** Somebody in the address book of the user's phone. */
export type PhoneBookEntry = Parsed<typeof parsePhoneBookEntry>;
export const parsePhoneBookEntry = record({
  phone: filledText("phone"),
  name: filledText("name").orNull,
  /** Null for who has no account yet. */
  user: whole((wire) => (wire.matched === true ? parseAccount(wire.user) : null)),
});

async function fetchPage(skip: number, signal: AbortSignal): Promise<PhoneBookPage> {
  const answer = asRecord(await send(`?skip=${skip}&limit=${PAGE_SIZE}`, { signal }));
  const entries = parseList(answer?.data, parsePhoneBookEntry);
  return { entries, total: asNumber(answer?.total) ?? entries.length };
}

const parseInvited = record({ userId: personId("user_id") });

/** Asks somebody into the service by his number; gives the id that he will have. */
export async function invitePhone(client: QueryClient, phone: string): Promise<string> {
  const answer = await send("/invite", { method: "POST", body: JSON.stringify({ phone }) });
  const { userId } = recordIn(asRecord(answer)?.data, parseInvited, "/contacts/invite");
  refetchSoon(client, KEY);
  return userId;
}

const send = (path: string, init: RequestInit): Promise<unknown> =>
  requestWithAuthSession((token) =>
    apiRequest<unknown>(`${getTeamApiBase("default")}/contacts${path}`, {
      ...init,
      headers: buildAuthHeaders({ token, json: Boolean(init.body) }),
    }),
  );

/** The first page, and more of them while somebody is looked for. */
export function usePhoneBook(isSearching: boolean) {
  const { data, isLoading, hasNextPage, isFetching, isError, fetchNextPage } = useInfiniteQuery({
    queryKey: [...KEY, "list"],
    queryFn: ({ pageParam, signal }) => fetchPage(pageParam, signal),
    initialPageParam: 0,
    // By the place in the book: entries without a number are not among those that were read.
    getNextPageParam: ({ total }: PhoneBookPage, _pages, skip: number) =>
      skip + PAGE_SIZE < total ? skip + PAGE_SIZE : undefined,
    enabled: getApiTarget().kind === "fixed",
  });
  const entries = useMemo(() => data?.pages.flatMap((page) => page.entries) ?? [], [data]);
  const isWanting =
    isSearching && hasNextPage && !isFetching && !isError && entries.length < SEARCHED_ENTRIES;
  useEffect(() => {
    if (isWanting) void fetchNextPage();
  }, [isWanting, fetchNextPage]);
  return { entries, isLoading, hasMore: hasNextPage };
}
