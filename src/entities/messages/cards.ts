import { type AppScreen, sanitizeAppScreen } from "@/shared/lib/routes/appScreens";
import { asList, asNumber, asRecord, asText, type WireRecord, withoutAbsent } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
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

type CardTint = (typeof TINTS)[number];
type CardIcon = (typeof ICONS)[number];
type CardAnimRef = (typeof ANIMATIONS)[number];

interface CardOption {
  value: string;
  title: string;
}

interface CardListItem {
  title: string;
  subtitle?: string;
  trailing?: string;
  icon?: CardIcon;
  id?: string;
  selected?: true;
}

interface CardPollItem {
  title: string;
  value: number;
  id?: string;
  note?: string;
  selected?: true;
}

type ActionStyle = "primary" | "plain" | "destructive";

type CardActionItem =
  | { title: string; style: ActionStyle; open: AppScreen }
  | {
      title: string;
      style: ActionStyle;
      open?: undefined;
      id?: string;
      url?: string;
      confirm?: string;
      submit?: boolean;
      selected?: true;
    };

interface OptionsField {
  id: string;
  options: CardOption[];
  title?: string;
}

interface RangeField {
  id: string;
  min: number;
  max: number;
  step: number;
  value?: number;
  title?: string;
  suffix?: string;
}

export type CardBlock =
  | { t: "text"; text: string }
  | { t: "header"; text: string; icon?: CardIcon }
  | { t: "note"; text: string; tint?: CardTint; icon?: CardIcon }
  | { t: "code"; text: string; lang?: string }
  | { t: "divider" }
  | { t: "kv"; rows: { key: string; value: string }[] }
  | { t: "table"; cols: string[]; rows: string[][] }
  | { t: "list"; items: CardListItem[] }
  | { t: "stats"; items: { value: string; label?: string; delta?: string; tint?: CardTint }[] }
  | { t: "chips"; items: { text: string; tint?: CardTint }[] }
  | { t: "progress"; value: number; tint?: CardTint; text?: string }
  | {
      t: "chart";
      values: number[];
      kind: "line" | "bars";
      labels?: string[];
      tint?: CardTint;
      text?: string;
    }
  | { t: "steps"; items: { title: string; subtitle?: string; state: "done" | "current" | "todo" }[] }
  | { t: "people"; items: { name: string; avatar?: string; note?: string }[] }
  | { t: "rating"; value: number; max: number; id?: string }
  | { t: "timer"; untilMs?: number; sinceMs?: number; text?: string }
  | { t: "image"; att: string; aspect?: number }
  | { t: "anim"; ref: CardAnimRef; trigger: "new" | "tap" | "never"; segment?: string; rev?: number }
  | { t: "input"; id: string; title?: string; placeholder?: string; value?: string; multiline?: boolean }
  | ({ t: "select" | "choice"; value?: string } & OptionsField)
  | ({ t: "checklist"; values?: string[] } & OptionsField)
  | ({ t: "slider" | "stepper" } & RangeField)
  | { t: "date"; id: string; title?: string; valueMs?: number; time?: true; minMs?: number; maxMs?: number }
  | { t: "toggle"; id: string; title: string; value: boolean }
  | { t: "poll"; items: CardPollItem[] }
  | { t: "gauge"; value: number; tint?: CardTint; text?: string; caption?: string }
  | { t: "actions"; items: CardActionItem[] };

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

const MAX_CARD_BYTES = 8192;
const MAX_BLOCKS = 24;
const MAX_TEXT = 500;
const MAX_CODE = 2000;
const MAX_AVATAR = 1000;
const MAX_URL = 2048;
const MAX_ID = 64;

/** A message's card with the text around it; null when it has none or one that can't be read. */
export function getCachedMessageCard(text: string): { card: MessageCard; visibleText: string } | null {
  return text.includes("```qlo-card") ? readCard(text) : null;
}

const readCard = cachedByText(200, (text) => {
  const block = extractCardBlock(text);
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
  const name = readFilled(asRecord(wire.app)?.name);
  return withoutAbsent({
    v: 1,
    app: name === undefined ? undefined : { name },
    blocks,
    rev: readNumber(wire.rev),
    personal: wire.state === "user" || undefined,
    hasUnsupportedBlocks,
  });
}

/** Null for a block that breaks the rules of its kind. */
export function parseCardBlock(value: unknown): CardBlock | "unsupported" | null {
  const wire = asRecord(value);
  if (!wire || typeof wire.t !== "string") return null;
  const block = readBlock(wire.t, wire);
  return typeof block === "object" && block !== null ? withoutAbsent(block) : block;
}

function readBlock(t: string, wire: WireRecord): CardBlock | "unsupported" | null {
  const id = readFilled(wire.id, MAX_ID);
  const title = readText(wire.title);
  const text = readText(wire.text);
  const tint = oneOf(TINTS, wire.tint);
  const icon = oneOf(ICONS, wire.icon);
  const share = readShare(wire.value);

  switch (t) {
    case "text":
      return text ? { t, text } : null;
    case "header":
      return text ? { t, text, icon } : null;
    case "note":
      return text ? { t, text, tint, icon } : null;
    case "code": {
      const code = readFilled(wire.text, MAX_CODE);
      const lang = asText(wire.lang) ?? "";
      return code ? { t, text: code, lang: /^[\w+#.-]{1,20}$/.test(lang) ? lang : undefined } : null;
    }
    case "divider":
      return { t };
    case "kv":
      return filled({ t, rows: readList(wire.rows, 12, readKeyValue) }, "rows");
    case "table": {
      const cols = readList(wire.cols, 4, (column) => readText(column));
      const rows = readList(wire.rows, 12, (row) =>
        Array.isArray(row) ? cols.map((_, index) => readText(row[index]) ?? "") : undefined,
      );
      return filled({ t, cols, rows }, "cols");
    }
    case "list":
      return filled({ t, items: readItems(wire.items, 10, readListItem) }, "items");
    case "stats":
      return filled({ t, items: readItems(wire.items, 4, readStat) }, "items");
    case "chips":
      return filled({ t, items: readItems(wire.items, 8, readChip) }, "items");
    case "progress":
      return share === undefined ? null : { t, value: share, tint, text };
    case "chart": {
      const values = readList(wire.values, 60, readNumber);
      const labels = asList(wire.labels).slice(0, values.length);
      if (values.length < 2) return null;
      return {
        t,
        values,
        kind: wire.kind === "line" ? "line" : "bars",
        labels: labels.length ? labels.map((label) => readText(label) ?? "") : undefined,
        tint,
        text,
      };
    }
    case "steps":
      return filled({ t, items: readItems(wire.items, 8, readStep) }, "items");
    case "people":
      return filled({ t, items: readItems(wire.items, 12, readPerson) }, "items");
    case "rating": {
      const value = readNumber(wire.value);
      const max = clamp(Math.round(readNumber(wire.max) ?? 5), 3, 10);
      return value === undefined
        ? null
        : { t, value: clamp(value, 0, max), max, id: readText(wire.id, MAX_ID) };
    }
    case "timer": {
      const untilMs = readTime(wire.until);
      const sinceMs = untilMs === undefined ? readTime(wire.since) : undefined;
      return untilMs === undefined && sinceMs === undefined ? null : { t, untilMs, sinceMs, text };
    }
    case "image": {
      const att = readFilled(wire.att);
      const aspect = readNumber(wire.aspect);
      return att ? { t, att, aspect: aspect === undefined ? undefined : clamp(aspect, 0.3, 3) } : null;
    }
    case "anim": {
      const ref = oneOf(ANIMATIONS, wire.ref);
      const trigger = oneOf(["new", "tap", "never"], wire.trigger) ?? "new";
      return ref
        ? { t, ref, trigger, segment: readText(wire.segment, MAX_ID), rev: readNumber(wire.rev) }
        : null;
    }
    case "input":
      return id
        ? {
            t,
            id,
            title,
            placeholder: readText(wire.placeholder),
            value: readText(wire.value),
            multiline: readFlag(wire.multiline),
          }
        : null;
    case "select":
    case "choice": {
      const options = readItems(wire.options, 12, readOption);
      return id ? filled({ t, id, options, title, value: readText(wire.value) }, "options") : null;
    }
    case "checklist": {
      const options = readItems(wire.options, 12, readOption);
      const values = readChecked(wire.values, options);
      return id ? filled({ t, id, options, title, values }, "options") : null;
    }
    case "slider":
    case "stepper": {
      const min = readNumber(wire.min) ?? 0;
      const max = readNumber(wire.max) ?? (t === "slider" ? 100 : 10);
      const step = readNumber(wire.step) ?? 0;
      const value = readNumber(wire.value);
      if (!id || max <= min) return null;
      return {
        t,
        id,
        min,
        max,
        step: step > 0 ? step : 1,
        value: value === undefined ? undefined : clamp(value, min, max),
        title,
        suffix: readText(wire.suffix),
      };
    }
    case "date":
      return id
        ? {
            t,
            id,
            title,
            valueMs: readTime(wire.value),
            time: readSetFlag(wire.time),
            minMs: readTime(wire.min),
            maxMs: readTime(wire.max),
          }
        : null;
    case "toggle":
      return id && title ? { t, id, title, value: readFlag(wire.value) ?? false } : null;
    case "poll":
      return filled({ t, items: readItems(wire.items, 8, readPollItem) }, "items");
    case "gauge":
      return share === undefined ? null : { t, value: share, tint, text, caption: readText(wire.caption) };
    case "actions":
      return filled({ t, items: readItems(wire.items, 6, readAction) }, "items");
    default:
      return "unsupported";
  }
}

function readKeyValue(row: unknown) {
  const [key, value] = asList(row).map((cell) => readText(cell));
  return key === undefined || value === undefined ? undefined : { key, value };
}

function readListItem(wire: WireRecord): CardListItem | undefined {
  const title = readFilled(wire.title);
  return title === undefined
    ? undefined
    : {
        title,
        subtitle: readText(wire.subtitle),
        trailing: readText(wire.trailing),
        icon: oneOf(ICONS, wire.icon),
        id: readText(wire.id, MAX_ID),
        selected: readSetFlag(wire.selected),
      };
}

function readStat(wire: WireRecord) {
  const value = readFilled(wire.value);
  const [label, delta, tint] = [readText(wire.label), readText(wire.delta), oneOf(TINTS, wire.tint)];
  return value === undefined ? undefined : { value, label, delta, tint };
}

function readChip(wire: WireRecord) {
  const text = readFilled(wire.text);
  return text === undefined ? undefined : { text, tint: oneOf(TINTS, wire.tint) };
}

function readStep(wire: WireRecord) {
  const title = readFilled(wire.title);
  const state = oneOf(["done", "current", "todo"], wire.state) ?? "todo";
  return title === undefined ? undefined : { title, subtitle: readText(wire.subtitle), state };
}

function readPerson(wire: WireRecord) {
  const name = readFilled(wire.name);
  const avatar = readText(wire.avatar, MAX_AVATAR);
  return name === undefined ? undefined : { name, avatar, note: readText(wire.note) };
}

function readOption(wire: WireRecord): CardOption | undefined {
  const value = readText(wire.value);
  const title = readFilled(wire.title);
  return value === undefined || title === undefined ? undefined : { value, title };
}

function readPollItem(wire: WireRecord): CardPollItem | undefined {
  const title = readFilled(wire.title);
  const value = readShare(wire.value);
  return title === undefined || value === undefined
    ? undefined
    : {
        title,
        value,
        id: readText(wire.id, MAX_ID),
        note: readText(wire.note),
        selected: readSetFlag(wire.selected),
      };
}

function readAction(wire: WireRecord): CardActionItem | undefined {
  const title = readFilled(wire.title);
  if (title === undefined) return undefined;
  const style = oneOf(["primary", "plain", "destructive"], wire.style) ?? "plain";
  if (wire.open !== undefined) {
    const open = wire.id === undefined && wire.url === undefined ? sanitizeAppScreen(wire.open) : null;
    return open ? { title, style, open } : undefined;
  }
  const id = readText(wire.id, MAX_ID);
  const url = readHttpsUrl(wire.url);
  return id === undefined && url === undefined
    ? undefined
    : {
        title,
        style,
        id,
        url,
        confirm: readText(wire.confirm),
        submit: readFlag(wire.submit),
        selected: readSetFlag(wire.selected),
      };
}

function readChecked(value: unknown, options: CardOption[]): string[] | undefined {
  const entries = typeof value === "string" ? value.split(",") : asList(value);
  const known = new Set(options.map((option) => option.value));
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

function readFilled(value: unknown, maxLength = MAX_TEXT): string | undefined {
  return readText(value, maxLength) || undefined;
}

function readNumber(value: unknown): number | undefined {
  return asNumber(typeof value === "string" ? Number(value) : value) ?? undefined;
}

function readShare(value: unknown): number | undefined {
  const number = readNumber(value);
  return number === undefined ? undefined : clamp(number, 0, 1);
}

function readTime(value: unknown): number | undefined {
  const time = readNumber(value) ?? 0;
  if (time <= 0) return undefined;
  return time > 1e11 ? time : time * 1000;
}

function readFlag(value: unknown): boolean | undefined {
  return value === undefined ? undefined : value === true || value === 1 || value === "1";
}

function readSetFlag(value: unknown): true | undefined {
  return readFlag(value) || undefined;
}

function readHttpsUrl(value: unknown): string | undefined {
  if (typeof value !== "string" || value.length > MAX_URL || !URL.canParse(value)) return undefined;
  const url = new URL(value);
  return url.protocol === "https:" ? url.href : undefined;
}

function oneOf<T extends string>(known: readonly T[], value: unknown): T | undefined {
  return known.find((name) => name === value);
}

function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max);
}

function readList<T>(value: unknown, max: number, read: (item: unknown) => T | undefined): T[] {
  const items: T[] = [];
  for (const entry of asList(value)) {
    if (items.length === max) break;
    const item = read(entry);
    if (item !== undefined) items.push(item);
  }
  return items;
}

function readItems<T extends object>(
  value: unknown,
  max: number,
  read: (wire: WireRecord) => T | undefined,
): T[] {
  return readList(value, max, (entry) => {
    const wire = asRecord(entry);
    const item = wire ? read(wire) : undefined;
    return item && withoutAbsent(item);
  });
}

/** A block is nothing without the list that it shows. */
function filled<T extends CardBlock, K extends keyof T>(block: T, list: K): T | null {
  const items = block[list];
  return Array.isArray(items) && items.length ? block : null;
}
