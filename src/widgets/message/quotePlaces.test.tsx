import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { unlistedMention } from "@/entities/messages/mentionIdentity";
import { quotedPlainText } from "@/entities/messages/plainText";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { FormattedText, MessageMarkdown } from "@/widgets/message-text/MessageMarkdown";
import { getSelectionQuote, highlightQuoteInMessage } from "./quotePlaces";

const highlights = new Map<string, { range: Range }>();
const NAMES = {
  resolveMention: (...mention: Parameters<typeof unlistedMention>) => ({
    ...unlistedMention(...mention),
    label: "Кира Белова",
    isResolved: true,
  }),
};

beforeAll(() => FormattedText.part.load());
beforeEach(() => {
  vi.stubGlobal("CSS", { highlights });
  vi.stubGlobal(
    "Highlight",
    class {
      constructor(readonly range: Range) {}
    },
  );
});

async function showMessage(text: string) {
  const { host } = await showOnTestPage(
    <>
      <div data-msg-id="m1">
        <b>да, план</b>
        <MessageMarkdown content={text} mentionResolver={NAMES} />
      </div>
      <p data-msg-id="m2">ещё</p>
    </>,
  );
  const [message, next] = host.querySelectorAll("[data-msg-id]");
  if (!message || !next) throw new Error("no messages");
  return { message, next };
}

/** The words between two places of what is shown, each the last one that reads so. */
function rangeOf(message: Element, start: string, end: string): Range {
  const walker = document.createTreeWalker(message, NodeFilter.SHOW_TEXT);
  const range = new Range();
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    const [from, to] = [node.data.lastIndexOf(start), node.data.lastIndexOf(end)];
    if (from >= 0) range.setStart(node, from);
    if (to >= 0) range.setEnd(node, to + end.length);
  }
  return range;
}

function select(range: Range) {
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
}

test.each([
  ["да, нет, да, да!", "да", "да", "да"],
  ["Да. Исправим **до вторника**, и всё", "Исправим", "вторника", "Исправим **до вторника**"],
  ["Да. Исправим **до вторника утром**", "Исправим", "вторника", "Исправим **до вторника"],
  ["**Исправим** до *вторника*, да", "Исправим", "вторника", "**Исправим** до *вторника*"],
  ["Смотри [план](https://a.example/план) и да", "Смотри", "план", "Смотри [план](https://a.example/план)"],
  ["[план](https://a.example/план), план", "план", "план", "план"],
  ["Да, спроси @[user:7] завтра!", "спроси", "завтра!", "спроси @[user:7] завтра!"],
  ["Да, спроси @[user:7]", "спроси", "Кира", "спроси @[user:7]"],
  ["- [ ] раз\n- [x] два\n- [ ] три", "два", "три", "- [x] два\n- [ ] три"],
  ["Поставь MAX_FILE_SIZE, _да_", "MAX", "FILE", "MAX_FILE"],
  ["Да, поправь __init__.py", "init", "py", "__init__.py"],
  ["Да\r\nнет\r\nда", "нет", "да", "нет\r\nда"],
  ["раз &amp; **два** 🎉🎉 три", "🎉", "три", "🎉 три"],
])("of %j a reader quotes from %j to %j", async (text, start, end, quoted) => {
  const { message } = await showMessage(text);
  const range = rangeOf(message, start, end);
  select(range);
  const quote = getSelectionQuote("m1", text);
  expect(quote).toEqual({ text: quoted, offset: text.lastIndexOf(quoted) });

  // Who follows the answer sees the same words lit.
  if (quote) expect(highlightQuoteInMessage(message, text, quote)).toBe(true);
  const lit = highlights.get("reply-quote")?.range;
  expect(lit?.toString()).toContain(range.toString());
  expect(lit?.comparePoint(range.endContainer, range.endOffset)).toBe(0);
});

test("a whole message, and what reaches into the next one, is answered without a quote", async () => {
  const text = "**Важно:** до [вторника](https://a.example)";
  const { message, next } = await showMessage(text);
  select(rangeOf(message, "Важно", "вторника"));
  expect(getSelectionQuote("m1", text)).toBeNull();
  // All that shows of a folded text is a part of it.
  expect(getSelectionQuote("m1", `${text}\n\nИ ещё`)?.text).toBe(text);

  const range = rangeOf(message, "до", "вторника");
  range.setEnd(next.firstChild ?? next, 2);
  select(range);
  expect(getSelectionQuote("m1", text)).toBeNull();
  // The hand went a little beyond the words.
  range.setEnd(next.firstChild ?? next, 0);
  select(range);
  expect(getSelectionQuote("m1", text)?.text).toBe("до [вторника](https://a.example)");
  expect(getSelectionQuote("m2", "ещё")).toBeNull();
});

test("words that are no longer there aren't lit", async () => {
  const { message } = await showMessage("да");
  expect(highlightQuoteInMessage(message, "да", { text: "нет", offset: 7 })).toBe(false);
});

test.each([
  ["Исправим **до вторника", "Исправим до вторника"],
  ["- [x] два\n- [ ] три", "☑ два ☐ три"],
  ["2. да\n5. нет", "2. да 5. нет"],
  ["__Да__, **__init__.py**", "Да, __init__.py"],
  ["Смотри [план](https://a.example), 2**3, 2*3*4", "Смотри план, 2**3, 2*3*4"],
  ["спроси @[user:7] в `main.ts`\nhttps://a.example", "спроси @Кира в main.ts https://a.example"],
])("above an answer the quote %j reads well", (text, shown) => {
  expect(quotedPlainText(text, () => "Кира")).toBe(shown);
});
