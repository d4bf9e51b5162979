import { type AppScreen, sanitizeAppScreen } from "@/shared/lib/routes/appScreens";
import { asList, asNumber, asRecord, asText, type WireRecord, withoutAbsent } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { kind, oneOf, type Parsed, record, whole } from "@/shared/lib/wire/record";
import { cachedByText } from "./cachedByText";
import { extractCardBlock } from "./cardBlocks";

const TINTS = ["accent", "success", "warning", "danger", "muted"] as const;
const ICONS = [
  "check",
  "xmark",
  "info",
  "warning",
  "clock",
  "bolt",
  "star",
  "heart",
  "chart",
  "doc",
  "folder",
  "gear",
  "bell",
  "person",
  "link",
  "play",
  "dice",
  "rocket",
  "money",
  "cart",
  "box",
  "truck",
  "pin",
  "phone",
  "mail",
  "calendar",
  "tag",
  "lock",
] as const;
const ANIMATIONS = ["@dice", "@coin", "@confetti", "@check", "@spinner"] as const;

const MAX_CARD_BYTES = 8192;
const MAX_BLOCKS = 24;
const MAX_TEXT = 500;
const MAX_CODE = 2000;
const MAX_AVATAR = 1000;
const MAX_URL = 2048;
const MAX_ID = 64;

const words = (maxLength?: number) => kind((value) => readText(value, maxLength));
const filled = (maxLength?: number) => kind((value) => readText(value, maxLength) || null);
const number = kind(readNumber);
const between = (min: number, max: number) =>
  kind((value) => {
    const sent = readNumber(value);
    return sent === undefined ? null : clamp(sent, min, max);
  });
const flag = kind(readFlag);
/** There only when it is set. */
const mark = kind((value): true | null => readFlag(value) || null);
/** Epoch ms, which apps also write in seconds. */
const time = kind((value) => {
  const sent = readNumber(value) ?? 0;
  return sent > 0 ? (sent > 1e11 ? sent : sent * 1000) : null;
});
const httpsUrl = kind((value) => {
  if (typeof value !== "string" || value.length > MAX_URL || !URL.canParse(value)) return null;
  const url = new URL(value);
  return url.protocol === "https:" ? url.href : null;
});
/** A block is nothing without the list that it shows. */
const filledList = <Item>(max: number, parse: (value: unknown) => Item | null | undefined) =>
  kind((value) => {
    const items = readList(value, max, parse);
    return items.length ? items : null;
  });

const id = filled(MAX_ID)("id");
const title = words()("title").optional;
const text = words()("text").optional;
const tint = oneOf(...TINTS)("tint").optional;
const icon = oneOf(...ICONS)("icon").optional;
const share = between(0, 1)("value");
const anyId = words(MAX_ID)("id").optional;
const selected = mark("selected").optional;

const parseOption = record({ value: words()("value"), title: filled()("title") });
const options = filledList(12, parseOption)("options");

const parseListItem = record({
  title: filled()("title"),
  subtitle: words()("subtitle").optional,
  trailing: words()("trailing").optional,
  icon,
  id: anyId,
  selected,
});

const parseOpenAction = record({
  title: filled()("title"),
  style: oneOf("primary", "plain", "destructive")("style").or("plain"),
  open: whole((wire): AppScreen | undefined =>
    wire.id === undefined && wire.url === undefined ? (sanitizeAppScreen(wire.open) ?? undefined) : undefined,
  ),
});
const parseAnswerAction = record({
  title: filled()("title"),
  style: oneOf("primary", "plain", "destructive")("style").or("plain"),
  id: anyId,
  url: httpsUrl("url").optional,
  confirm: words()("confirm").optional,
  submit: flag("submit").optional,
  selected,
});
type CardActionItem =
  Parsed<typeof parseOpenAction> | (Parsed<typeof parseAnswerAction> & { open?: undefined });

function parseAction(value: unknown): CardActionItem | null {
  if (asRecord(value)?.open !== undefined) return parseOpenAction(value);
  const action = parseAnswerAction(value);
  return action?.id === undefined && action?.url === undefined ? null : action;
}

const columnsOf = (wire: WireRecord) => readList(wire.cols, 4, (column) => readText(column));
const valuesOf = (wire: WireRecord) => readList(wire.values, 60, readNumber);
const rangeOf = ({ t, min, max }: WireRecord) => ({
  min: readNumber(min) ?? 0,
  max: readNumber(max) ?? (t === "slider" ? 100 : 10),
});
const maxRatingOf = ({ max }: WireRecord) => clamp(Math.round(readNumber(max) ?? 5), 3, 10);

const parseRange = record({
  t: oneOf("slider", "stepper")("t"),
  id,
  min: whole((wire) => rangeOf(wire).min),
  max: whole((wire) => {
    const { min, max } = rangeOf(wire);
    return max > min ? max : undefined;
  }),
  step: kind((value) => Math.max(readNumber(value) ?? 0, 0) || null)("step").or(1),
  value: whole((wire) => {
    const { min, max } = rangeOf(wire);
    return between(min, max)("value").take(wire);
  }).optional,
  title,
  suffix: words()("suffix").optional,
});
const parseChoice = record({
  t: oneOf("select", "choice")("t"),
  id,
  options,
  title,
  value: words()("value").optional,
});

const t = <const Name extends string>(name: Name) => oneOf(name)("t");

const BLOCKS = {
  text: record({ t: t("text"), text: filled()("text") }),
  header: record({ t: t("header"), text: filled()("text"), icon }),
  note: record({ t: t("note"), text: filled()("text"), tint, icon }),
  code: record({
    t: t("code"),
    text: filled(MAX_CODE)("text"),
    lang: kind((value) => (/^[\w+#.-]{1,20}$/.test(asText(value) ?? "") ? asText(value) : null))("lang")
      .optional,
  }),
  divider: record({ t: t("divider") }),
  kv: record({ t: t("kv"), rows: filledList(12, parseKeyValue)("rows") }),
  table: record({
    t: t("table"),
    cols: whole((wire) => {
      const columns = columnsOf(wire);
      return columns.length ? columns : undefined;
    }),
    rows: whole((wire) => {
      const columns = columnsOf(wire);
      return readList(wire.rows, 12, (row) =>
        Array.isArray(row) ? columns.map((_, index) => readText(row[index]) ?? "") : undefined,
      );
    }),
  }),
  list: record({ t: t("list"), items: filledList(10, parseListItem)("items") }),
  stats: record({
    t: t("stats"),
    items: filledList(
      4,
      record({
        value: filled()("value"),
        label: words()("label").optional,
        delta: words()("delta").optional,
        tint,
      }),
    )("items"),
  }),
  chips: record({ t: t("chips"), items: filledList(8, record({ text: filled()("text"), tint }))("items") }),
  progress: record({ t: t("progress"), value: share, tint, text }),
  chart: record({
    t: t("chart"),
    values: whole((wire) => {
      const values = valuesOf(wire);
      return values.length < 2 ? undefined : values;
    }),
    kind: oneOf("line", "bars")("kind").or("bars"),
    labels: whole((wire) => {
      const labels = asList(wire.labels).slice(0, valuesOf(wire).length);
      return labels.length ? labels.map((label) => readText(label) ?? "") : undefined;
    }).optional,
    tint,
    text,
  }),
  steps: record({
    t: t("steps"),
    items: filledList(
      8,
      record({
        title: filled()("title"),
        subtitle: words()("subtitle").optional,
        state: oneOf("done", "current", "todo")("state").or("todo"),
      }),
    )("items"),
  }),
  people: record({
    t: t("people"),
    items: filledList(
      12,
      record({
        name: filled()("name"),
        avatar: words(MAX_AVATAR)("avatar").optional,
        note: words()("note").optional,
      }),
    )("items"),
  }),
  rating: record({
    t: t("rating"),
    value: whole((wire) => between(0, maxRatingOf(wire))("value").take(wire)),
    max: whole(maxRatingOf),
    id: anyId,
  }),
  timer: record({
    t: t("timer"),
    untilMs: time("until").optional,
    /** Only without an end, and then needed. */
    sinceMs: time("since").optional,
    text,
  }),
  image: record({ t: t("image"), att: filled()("att"), aspect: between(0.3, 3)("aspect").optional }),
  anim: record({
    t: t("anim"),
    ref: oneOf(...ANIMATIONS)("ref"),
    trigger: oneOf("new", "tap", "never")("trigger").or("new"),
    segment: words(MAX_ID)("segment").optional,
    rev: number("rev").optional,
  }),
  input: record({
    t: t("input"),
    id,
    title,
    placeholder: words()("placeholder").optional,
    value: words()("value").optional,
    multiline: flag("multiline").optional,
  }),
  select: parseChoice,
  choice: parseChoice,
  checklist: record({
    t: t("checklist"),
    id,
    options,
    title,
    values: whole((wire) => readChecked(wire.values, options.take(wire) ?? [])).optional,
  }),
  slider: parseRange,
  stepper: parseRange,
  date: record({
    t: t("date"),
    id,
    title,
    valueMs: time("value").optional,
    time: mark("time").optional,
    minMs: time("min").optional,
    maxMs: time("max").optional,
  }),
  toggle: record({ t: t("toggle"), id, title: filled()("title"), value: flag("value").or(false) }),
  poll: record({
    t: t("poll"),
    items: filledList(
      8,
      record({ title: filled()("title"), value: share, id: anyId, note: words()("note").optional, selected }),
    )("items"),
  }),
  gauge: record({ t: t("gauge"), value: share, tint, text, caption: words()("caption").optional }),
  actions: record({ t: t("actions"), items: filledList(6, parseAction)("items") }),
};

export type CardBlock = Parsed<(typeof BLOCKS)[keyof typeof BLOCKS]>;

/** Null for a block that breaks the rules of its kind. */
export function parseCardBlock(value: unknown): CardBlock | "unsupported" | null {
  const name = asText(asRecord(value)?.t);
  if (name === null) return null;
  if (!Object.hasOwn(BLOCKS, name)) return "unsupported";
  const block: CardBlock | null = BLOCKS[name as keyof typeof BLOCKS](value);
  if (block?.t !== "timer") return block;
  const { untilMs, sinceMs, ...timer } = block;
  if (untilMs !== undefined) return { ...timer, untilMs };
  return sinceMs === undefined ? null : block;
}

export interface MessageCard {
  v: 1;
  app?: { name: string };
  blocks: CardBlock[];
  /** Rises with every change that the app makes. */
  rev?: number;
  /** Each viewer sees only the own answers. */
  personal?: true;
  /** A newer client would show more. */
  hasUnsupportedBlocks: boolean;
}

/** The first card of a message that can be read, with the text around it; null without one. */
export function getCachedMessageCard(text: string): { card: MessageCard; visibleText: string } | null {
  return text.includes("```qlo-card") ? readCard(text) : null;
}

const readCard = cachedByText(200, (text) => {
  const block = extractCardBlock(text, "card", (payload) => parseMessageCard(payload) !== null);
  const card = block && parseMessageCard(block.payloadRaw);
  return card && { card, visibleText: block.visibleText };
});

export function parseMessageCard(payload: string): MessageCard | null {
  const text = payload.trim();
  if (text.length > MAX_CARD_BYTES || new TextEncoder().encode(text).length > MAX_CARD_BYTES) return null;
  const wire = asRecord(parseJson(text));
  const version = wire && readVersion(wire.v);
  if (!wire || version === null || version > 1 || !Array.isArray(wire.blocks)) return null;

  const blocks: CardBlock[] = [];
  let hasUnsupportedBlocks = false;
  for (const entry of wire.blocks) {
    if (blocks.length === MAX_BLOCKS) break;
    const block = parseCardBlock(entry);
    if (block === "unsupported") hasUnsupportedBlocks = true;
    else if (block) blocks.push(block);
  }
  if (!blocks.length) return null;
  const name = readText(asRecord(wire.app)?.name) || undefined;
  return withoutAbsent({
    v: 1,
    app: name === undefined ? undefined : { name },
    blocks,
    rev: readNumber(wire.rev),
    personal: wire.state === "user" || undefined,
    hasUnsupportedBlocks,
  });
}

function parseKeyValue(row: unknown) {
  const [key, value] = asList(row).map((cell) => readText(cell));
  return key === undefined || value === undefined ? undefined : { key, value };
}

/** What of a checklist is checked, from the one text that tells it. The values may have commas too. */
export function splitChecked(text: string, values: readonly string[]): string[] {
  return findChecked(text, values) ?? text.split(",");
}

function findChecked(text: string, values: readonly string[]): string[] | null {
  for (const [index, value] of values.entries()) {
    if (text === value) return [value];
    const others = text.startsWith(`${value},`)
      ? findChecked(text.slice(value.length + 1), values.slice(index + 1))
      : null;
    if (others) return [value, ...others];
  }
  return null;
}

function readChecked(value: unknown, options: readonly { value: string }[]): string[] | undefined {
  const known = new Set(options.map((option) => option.value));
  const entries = typeof value === "string" ? splitChecked(value, [...known]) : asList(value);
  const checked = new Set<string>();
  for (const entry of entries) {
    const text = readText(entry);
    if (text !== undefined && known.has(text)) checked.add(text);
  }
  return checked.size ? [...checked] : undefined;
}

function readVersion(value: unknown): number | null {
  if (typeof value === "boolean" || value === null) return Number(value);
  return readNumber(value) ?? null;
}

/** Apps write numbers where a text belongs, and texts where a number does. */
function readText(value: unknown, maxLength = MAX_TEXT): string | undefined {
  return (asText(value) ?? asNumber(value)?.toString())?.slice(0, maxLength);
}

function readNumber(value: unknown): number | undefined {
  return asNumber(typeof value === "string" ? Number(value) : value) ?? undefined;
}

function readFlag(value: unknown): boolean | undefined {
  return value === undefined ? undefined : value === true || value === 1 || value === "1";
}

function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

function readList<T>(value: unknown, max: number, read: (item: unknown) => T | null | undefined): T[] {
  const items: T[] = [];
  for (const entry of asList(value)) {
    if (items.length === max) break;
    const item = read(entry);
    if (item !== undefined && item !== null) items.push(item);
  }
  return items;
}
