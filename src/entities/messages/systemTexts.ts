import { isWholeDay } from "@/shared/lib/format/dates";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { currentLanguage, translate } from "@/shared/lib/i18n/translate";
import { afterLabel } from "@/shared/lib/text/direction";

interface EventText {
  plain: string;
  byAuthor?: string;
  /** For several values at once. */
  list?: string;
  /** The service's sentence is the value itself when it names none. */
  isBareValue?: true;
}

const STATUS: EventText = { plain: "Статус изменён", byAuthor: "{{author}} сменил(а) статус" };
const RESPONSIBLE: EventText = {
  plain: "Ответственный изменён",
  byAuthor: "{{author}} сменил(а) ответственного",
};
const DEADLINE: EventText = { plain: "Дедлайн изменён", byAuthor: "{{author}} изменил(а) дедлайн" };
const BRIDGE_ADDED: EventText = {
  plain: "Публикация в мост добавлена",
  byAuthor: "{{author}} добавил(а) публикацию в мост",
};
const BRIDGE_REMOVED: EventText = {
  plain: "Публикация в мост снята",
  byAuthor: "{{author}} снял(а) публикацию в мост",
};

const SYSTEM_EVENT_TEXTS: ReadonlyMap<string, EventText> = new Map(
  Object.entries<EventText>({
    status_changed: STATUS,
    thread_status_updated: STATUS,
    assigned: RESPONSIBLE,
    thread_responsible_updated: RESPONSIBLE,
    deadline_changed: DEADLINE,
    thread_deadline_updated: DEADLINE,
    users_changed: {
      plain: "Состав участников изменён",
      byAuthor: "{{author}} изменил(а) состав участников",
    },
    thread_user_added: {
      plain: "Участник добавлен",
      byAuthor: "{{author}} добавил(а) участника",
      list: "Добавлены участники",
    },
    thread_user_joined: { plain: "Вошёл(-ла) в чат", byAuthor: "{{author}} вошёл(-ла) в чат" },
    thread_user_removed: {
      plain: "Участник удалён",
      byAuthor: "{{author}} убрал(а) участника",
      list: "Удалены участники",
    },
    thread_title_updated: { plain: "Чат переименован", byAuthor: "{{author}} переименовал(а) чат" },
    thread_stream_updated: {
      plain: "Чат перенесён в другую команду",
      byAuthor: "{{author}} перенёс(ла) чат в другую команду",
    },
    thread_stream_added: {
      plain: "Чат добавлен в команду",
      byAuthor: "{{author}} добавил(а) чат в команду",
    },
    thread_stream_removed: { plain: "Чат снят с команды", byAuthor: "{{author}} снял(а) чат с команды" },
    thread_converted_from_chat: {
      plain: "Чат перенесён в команду",
      byAuthor: "{{author}} перенёс(ла) чат в команду",
    },
    thread_contact_added: {
      plain: "Контакт привязан",
      byAuthor: "{{author}} привязал(а) контакт",
      list: "Привязаны контакты",
    },
    thread_contact_removed: {
      plain: "Контакт отвязан",
      byAuthor: "{{author}} отвязал(а) контакт",
      list: "Отвязаны контакты",
    },
    thread_relation_added: {
      plain: "Связь с чатом добавлена",
      byAuthor: "{{author}} связал(а) чат с другим чатом",
      list: "Добавлены связи с чатами",
    },
    thread_relation_removed: {
      plain: "Связь с чатом снята",
      byAuthor: "{{author}} снял(а) связь с чатом",
      list: "Сняты связи с чатами",
    },
    thread_channel_relation_added: BRIDGE_ADDED,
    thread_bridge_relation_added: BRIDGE_ADDED,
    thread_channel_relation_removed: BRIDGE_REMOVED,
    thread_bridge_relation_removed: BRIDGE_REMOVED,
    thread_agent_added: { plain: "Агент добавлен в чат" },
    thread_agent_removed: { plain: "Агент удалён из чата" },
    thread_document_added: {
      plain: "Документ прикреплён",
      byAuthor: "{{author}} прикрепил(а) документ",
      isBareValue: true,
    },
    thread_document_removed: {
      plain: "Документ удалён",
      byAuthor: "{{author}} удалил(а) документ",
      isBareValue: true,
    },
    thread_tag_added: { plain: "Тег навешен", byAuthor: "{{author}} навесил(а) тег", isBareValue: true },
    thread_tag_removed: { plain: "Тег снят", byAuthor: "{{author}} снял(а) тег", isBareValue: true },
    thread_custom_field_updated: { plain: "Поле изменено", byAuthor: "{{author}} изменил(а) поле" },
    call_started: { plain: "Звонок начат" },
    call_ended: { plain: "Звонок завершён" },
    call_record_added: { plain: "Запись звонка" },
    call: { plain: "Звонок" },
  }),
);

const FIELD_NAMES: ReadonlyMap<string, string> = new Map([
  ["start_date", "Дата начала"],
  ["end_date", "Дата окончания"],
  ["deadline", "Дедлайн"],
  ["deadline_date", "Дедлайн"],
]);

const FIELD_CHANGE = /^Поле «([\s\S]*?)» изменено(?::([\s\S]*))?$/;
const CALL_DURATION = /\(\d+:\d{2}(?::\d{2})?\)/;
/** What chats and teams were once called. */
const OLD_WORDS = /тред|стрим/i;

function isKnownSystemEventType(type: string | null | undefined): boolean {
  return SYSTEM_EVENT_TEXTS.has(type ?? "");
}

/**
 * The service writes its sentences in Russian. With a Russian interface they stay as they are, unless they
 * use words of the past; in other languages the event is told anew, with the value from the sentence.
 */
export function localizeSystemEventText(type: string | null | undefined, sentence: string): string {
  const text = sentence.trim();
  if (type === "call") return translate(text.startsWith("Звонок идёт") ? "Звонок идёт" : "Звонок");
  const fieldChange = type === "thread_custom_field_updated" ? localizeFieldChangeLine(text) : null;
  if (fieldChange !== null) return fieldChange;
  const event = SYSTEM_EVENT_TEXTS.get(type ?? "");
  if (!event || (currentLanguage() === "ru" && !OLD_WORDS.test(text))) return text;

  const plain = translate(event.plain);
  if (type === "call_ended") {
    const duration = CALL_DURATION.exec(text)?.[0];
    return duration ? `${plain} ${duration}` : plain;
  }
  const value = eventValue(event, text);
  if (!value) return plain;
  return afterLabel(event.list && value.includes(", ") ? translate(event.list) : plain, value);
}

/** The same with its author: "Анна сменила статус", or "Анна: …" when the sentence names a value. */
export function localizeSystemEventLine(
  type: string | null | undefined,
  sentence: string,
  author?: string | null,
): string {
  if (!author) return localizeSystemEventText(type, sentence);
  const event = SYSTEM_EVENT_TEXTS.get(type ?? "");
  const value = event ? eventValue(event, sentence.trim()) : "";
  if (event?.byAuthor && (!value || value === author.trim())) return translate(event.byAuthor, { author });
  return afterLabel(author, localizeSystemEventText(type, sentence));
}

/** For the last message of a list row; `withAuthor` says that the text names its author already. */
export function systemPreviewLine(
  type: string | null | undefined,
  text: string | null | undefined,
  author?: string | null,
): { text: string | null | undefined; withAuthor: boolean } {
  if (!text || !isKnownSystemEventType(type)) return { text, withAuthor: false };
  return { text: localizeSystemEventLine(type, text, author), withAuthor: Boolean(author) };
}

/** Null when the line tells of something else than a changed field. */
function localizeFieldChangeLine(line: string): string | null {
  const change = FIELD_CHANGE.exec(line);
  if (!change) return null;
  const name = (change[1] ?? "").trim();
  const knownName = FIELD_NAMES.get(name);
  const field = knownName ? translate(knownName) : name;
  const value = change[2]?.trim();
  if (!value) return translate("Поле «{{field}}» изменено", { field });
  return translate("Поле «{{field}}» изменено: {{value}}", {
    field,
    value: /^\d{11,13}$/.test(value) ? formatFieldDate(Number(value)) : value,
  });
}

/** What stands in for a system message that came without a text. */
export function systemEventFallbackText(type: unknown): string {
  const name = typeof type === "string" ? type : "";
  const lower = name.toLowerCase();
  if (!lower) return "System event";
  if (lower.includes("status")) return "Status changed";
  if (lower.includes("assign")) return "Assignee changed";
  if (lower === "thread_agent_added") return translate("Агент добавлен в чат");
  if (lower === "thread_agent_removed") return translate("Агент удалён из чата");
  if (lower.includes("thread")) return "Thread updated";
  return name.replaceAll("_", " ");
}

function eventValue(event: EventText, text: string): string {
  const colon = text.indexOf(": ");
  if (colon >= 0) return text.slice(colon + 2).trim();
  return event.isBareValue ? text : "";
}

function formatFieldDate(time: number): string {
  return formatDate(time, {
    day: "numeric",
    month: "long",
    year: "numeric",
    ...(!isWholeDay(time) && { hour: "2-digit", minute: "2-digit" }),
  });
}
