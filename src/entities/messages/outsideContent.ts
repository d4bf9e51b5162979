import { asFilledText, asList, asNonBlankText, asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import {
  exactId,
  filledText,
  kind,
  number,
  oneOf,
  type Parsed,
  record,
  whole,
} from "@/shared/lib/wire/record";

const MAX_BUTTONS = 20;
const MAX_BUTTON_ID = 128;

const parseAddressRecord = record({ address: filledText("address"), name: filledText("name").orNull });

export type MailAddress = Parsed<typeof parseAddressRecord>;
function parseMailAddress(value: unknown): MailAddress | null {
  const address = asFilledText(value);
  return address ? { address, name: null } : parseAddressRecord(value);
}

/** One address may come without a list around it. */
const addresses = (name: string) =>
  whole((wire) => parseList(Array.isArray(wire[name]) ? wire[name] : [wire[name]], parseMailAddress));

/** Of a letter. */
export type MailHeader = Parsed<typeof parseMailHeader>;
const parseMailHeader = record({
  from: kind(parseMailAddress)("from").orNull,
  to: addresses("to"),
  cc: addresses("cc"),
  bcc: addresses("bcc"),
  replyTo: addresses("reply_to"),
  /** Epoch ms. */
  sentAt: whole((wire) => {
    const sentAt = number("sent_at").take(wire);
    return sentAt && sentAt > 0 ? sentAt : undefined;
  }).orNull,
});

/** A button of the app behind a bridge, under a message or above a whole dialog. */
export type CardButton = Parsed<typeof parseCardButton>;
const parseCardButton = record({
  id: kind((value) => {
    const id = asNonBlankText(value);
    return id && id.length <= MAX_BUTTON_ID ? id : null;
  })("id"),
  label: filledText("label"),
  /** One of a style that is unknown here isn't shown at all. */
  style: whole(({ style = null }) =>
    style === null ? null : oneOf("primary", "secondary", "danger")("style").take({ style }),
  ),
});

export function parseCardButtons(customData: unknown): CardButton[] {
  const sent = asList(asRecord(customData)?.buttons).slice(0, MAX_BUTTONS);
  const buttons = new Map<string, CardButton>();
  for (const button of parseList(sent, parseCardButton)) {
    if (!buttons.has(button.id)) buttons.set(button.id, button);
  }
  return [...buttons.values()];
}

type Format = "TEXT" | "HTML" | "MARKDOWN";
const readFormat = (value: unknown): Format | undefined => {
  const sent = asText(value)?.trim().toUpperCase();
  return sent === "TEXT" || sent === "HTML" || sent === "MARKDOWN" ? sent : undefined;
};

/** What only messages from outside of the workspace have. */
export type OutsideContent = Parsed<typeof parseOutsideContent> & {
  /** Of a letter. The text of its message is what can be read in it. */
  html?: string;
};
export const parseOutsideContent = record({
  // Older bridges name it as the type of the message.
  format: kind(readFormat)("format", "type").or("TEXT"),
  mail: whole((wire) => parseMailHeader(asRecord(wire.custom_data)?.mail)).orNull,
  buttons: whole((wire) => parseCardButtons(wire.custom_data)),
  /** The same message in the thread that mirrors the dialog. */
  platformMessageId: exactId("platform_message_id").orNull,
});
