import { translate } from "../i18n/translate";
import { getHotkeyPlatform, type HotkeyPlatform } from "../platform/operatingSystem";

export type HotkeySection = "navigation" | "thread" | "composer";

export interface HotkeyDefinition {
  id: string;
  section: HotkeySection;
  /** Keys of the composer count only while it has the focus, and there they go before global ones. */
  scope: "global" | "composer";
  /** The physical key, so that shortcuts stay where they are in every keyboard layout. */
  code: string;
  /** Command on a Mac, Ctrl elsewhere. */
  mod?: boolean;
  alt?: boolean;
  shift?: boolean;
  label(): string;
  hint?(): string;
}

/** Every shortcut of the client. Handlers bind them by id, the settings page lists them in this order. */
const HOTKEY_DEFINITIONS = [
  {
    id: "app.search",
    section: "navigation",
    scope: "global",
    mod: true,
    code: "KeyK",
    label: () => translate("Поиск по рабочему пространству"),
    hint: () => translate("↑ и ↓ — переход между найденными сообщениями"),
  },
  {
    id: "app.profile",
    section: "navigation",
    scope: "global",
    mod: true,
    code: "Comma",
    label: () => translate("Профиль и настройки"),
  },
  {
    id: "sidebar.prev",
    section: "navigation",
    scope: "global",
    alt: true,
    code: "ArrowUp",
    label: () => translate("Предыдущий чат или команда"),
  },
  {
    id: "sidebar.next",
    section: "navigation",
    scope: "global",
    alt: true,
    code: "ArrowDown",
    label: () => translate("Следующий чат или команда"),
  },
  {
    id: "app.escape",
    section: "navigation",
    scope: "global",
    code: "Escape",
    label: () => translate("Отменить или закрыть"),
    hint: () => translate("Сначала снимает правку и ответ, затем закрывает чат"),
  },
  {
    id: "thread.editLast",
    section: "thread",
    scope: "composer",
    code: "ArrowUp",
    label: () => translate("Редактировать последнее сообщение"),
    hint: () => translate("Когда поле ввода пустое"),
  },
  {
    id: "thread.replyPrev",
    section: "thread",
    scope: "composer",
    mod: true,
    code: "ArrowUp",
    label: () => translate("Ответить на предыдущее сообщение"),
  },
  {
    id: "thread.replyNext",
    section: "thread",
    scope: "composer",
    mod: true,
    code: "ArrowDown",
    label: () => translate("Ответить на следующее сообщение"),
  },
  {
    id: "thread.toggleDetails",
    section: "thread",
    scope: "global",
    alt: true,
    code: "Backslash",
    label: () => translate("Панель деталей чата"),
  },
  {
    id: "thread.toggleSurface",
    section: "thread",
    scope: "global",
    alt: true,
    code: "KeyK",
    label: () => translate("Чат в панели или в окне"),
    hint: () => translate("Когда чат открыт поверх приложения"),
  },
  {
    id: "composer.bold",
    section: "composer",
    scope: "composer",
    mod: true,
    code: "KeyB",
    label: () => translate("Жирный"),
  },
  {
    id: "composer.italic",
    section: "composer",
    scope: "composer",
    mod: true,
    code: "KeyI",
    label: () => translate("Курсив"),
  },
  {
    id: "composer.strike",
    section: "composer",
    scope: "composer",
    mod: true,
    shift: true,
    code: "KeyX",
    label: () => translate("Зачёркнутый"),
  },
  {
    id: "composer.code",
    section: "composer",
    scope: "composer",
    mod: true,
    shift: true,
    code: "KeyM",
    label: () => translate("Моноширинный"),
  },
  {
    id: "composer.link",
    section: "composer",
    scope: "composer",
    mod: true,
    code: "KeyK",
    label: () => translate("Ссылка"),
  },
  {
    id: "composer.codeBlock",
    section: "composer",
    scope: "composer",
    mod: true,
    shift: true,
    code: "KeyE",
    label: () => translate("Блок кода"),
  },
  {
    id: "composer.checklist",
    section: "composer",
    scope: "composer",
    mod: true,
    shift: true,
    code: "KeyL",
    label: () => translate("Флажок"),
  },
  {
    id: "composer.bulletList",
    section: "composer",
    scope: "composer",
    mod: true,
    shift: true,
    code: "Digit8",
    label: () => translate("Маркированный список"),
  },
  {
    id: "composer.orderedList",
    section: "composer",
    scope: "composer",
    mod: true,
    shift: true,
    code: "Digit7",
    label: () => translate("Нумерованный список"),
  },
] as const satisfies HotkeyDefinition[];

export type HotkeyId = (typeof HOTKEY_DEFINITIONS)[number]["id"];

const byId = new Map<string, HotkeyDefinition>(HOTKEY_DEFINITIONS.map((hotkey) => [hotkey.id, hotkey]));

export function getHotkeyDefinition(id: HotkeyId): HotkeyDefinition {
  const definition = byId.get(id);
  if (!definition) throw new Error(`Unknown hotkey: ${id}`);
  return definition;
}

export function hotkeysInSection(section: HotkeySection): HotkeyDefinition[] {
  return HOTKEY_DEFINITIONS.filter((hotkey) => hotkey.section === section);
}

export interface HotkeyCombo {
  code: string;
  alt: boolean;
  shift: boolean;
  ctrl: boolean;
  meta: boolean;
}

export function resolveHotkeyCombo(
  { code, mod = false, alt = false, shift = false }: HotkeyDefinition,
  platform: HotkeyPlatform,
): HotkeyCombo {
  return { code, alt, shift, ctrl: mod && platform !== "mac", meta: mod && platform === "mac" };
}

export type KeyPress = Pick<KeyboardEvent, "code" | "altKey" | "shiftKey" | "ctrlKey" | "metaKey">;

/** One modifier more makes another shortcut. */
export function matchesCombo(press: KeyPress, combo: HotkeyCombo): boolean {
  return (
    press.code === combo.code &&
    press.altKey === combo.alt &&
    press.shiftKey === combo.shift &&
    press.ctrlKey === combo.ctrl &&
    press.metaKey === combo.meta
  );
}

export function matchesHotkey(press: KeyPress, id: HotkeyId, platform = getHotkeyPlatform()): boolean {
  return matchesCombo(press, resolveHotkeyCombo(getHotkeyDefinition(id), platform));
}
