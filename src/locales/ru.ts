/**
 * A Russian text is its own key, so only plural forms and dotted keys stand here.
 * Row: the key, which is also the form for 1, then the forms for 2 and for 5.
 */
const PLURALS: [one: string, few: string, many: string][] = [
  ["{{count}} непрочитанное", "{{count}} непрочитанных", "{{count}} непрочитанных"],
  [
    "{{count}} непрочитанное сообщение",
    "{{count}} непрочитанных сообщения",
    "{{count}} непрочитанных сообщений",
  ],
  [
    "{{count}} непрочитанное сообщение, есть упоминание",
    "{{count}} непрочитанных сообщения, есть упоминание",
    "{{count}} непрочитанных сообщений, есть упоминание",
  ],
  [
    "{{count}} непрочитанное упоминание",
    "{{count}} непрочитанных упоминания",
    "{{count}} непрочитанных упоминаний",
  ],
  [
    "{{count}} неотправленное сообщение пропадёт.",
    "{{count}} неотправленных сообщения пропадут.",
    "{{count}} неотправленных сообщений пропадут.",
  ],
  ["{{count}} новое", "{{count}} новых", "{{count}} новых"],
  ["{{count}} новая реакция", "{{count}} новые реакции", "{{count}} новых реакций"],
  ["{{count}} реакция", "{{count}} реакции", "{{count}} реакций"],
  ["видео, {{count}} отрезок", "видео, {{count}} отрезка", "видео, {{count}} отрезков"],
  ["{{count}} реплика", "{{count}} реплики", "{{count}} реплик"],
  ["{{count}} стикер", "{{count}} стикера", "{{count}} стикеров"],
  ["Добавить {{count}} стикер", "Добавить {{count}} стикера", "Добавить {{count}} стикеров"],
  ["{{count}} приложение", "{{count}} приложения", "{{count}} приложений"],
  ["{{count}} участник", "{{count}} участника", "{{count}} участников"],
  ["и ещё {{count}} сообщение", "и ещё {{count}} сообщения", "и ещё {{count}} сообщений"],
  ["Переслать {{count}} сообщение", "Переслать {{count}} сообщения", "Переслать {{count}} сообщений"],
  [
    "{{count}} участник редактирует…",
    "{{count}} участника редактируют…",
    "{{count}} участников редактируют…",
  ],
  ["{{count}} прочитал", "{{count}} прочитали", "{{count}} прочитали"],
  ["{{count}} упоминание", "{{count}} упоминания", "{{count}} упоминаний"],
  ["+{{count}} лишний", "+{{count}} лишних", "+{{count}} лишних"],
  ["{{count}} слово", "{{count}} слова", "{{count}} слов"],
  ["{{count}} списание", "{{count}} списания", "{{count}} списаний"],
  ["Применить — {{count}} чат", "Применить — {{count}} чата", "Применить — {{count}} чатов"],
  [
    "Сообщение опубликовано в {{count}} канал",
    "Сообщение опубликовано в {{count}} канала",
    "Сообщение опубликовано в {{count}} каналов",
  ],
  [
    "Сообщение отправлено в {{count}} канал",
    "Сообщение отправлено в {{count}} канала",
    "Сообщение отправлено в {{count}} каналов",
  ],
  ["{{count}} чат", "{{count}} чата", "{{count}} чатов"],
  [
    "{{count}} закреплённое сообщение",
    "{{count}} закреплённых сообщения",
    "{{count}} закреплённых сообщений",
  ],
  ["{{count}} агент", "{{count}} агента", "{{count}} агентов"],
  ["{{count}} файл", "{{count}} файла", "{{count}} файлов"],
  ["ещё {{count}} день", "ещё {{count}} дня", "ещё {{count}} дней"],
  ["за {{count}} день", "за {{count}} дня", "за {{count}} дней"],
  ["{{count}} день", "{{count}} дня", "{{count}} дней"],
  ["Максимум {{count}} символ", "Максимум {{count}} символа", "Максимум {{count}} символов"],
  ["Переслать {{count}} сообщение", "Переслать {{count}} сообщения", "Переслать {{count}} сообщений"],
  ["и ещё {{count}} сообщение", "и ещё {{count}} сообщения", "и ещё {{count}} сообщений"],
  ["{{price}} токен", "{{price}} токена", "{{price}} токенов"],
  ["{{tokens}} токен на срок", "{{tokens}} токена на срок", "{{tokens}} токенов на срок"],
  ["Принять за {{price}} токен?", "Принять за {{price}} токена?", "Принять за {{price}} токенов?"],
  [
    "С баланса один раз спишется {{price}} токен. Запустить снова после удаления — бесплатно.",
    "С баланса один раз спишется {{price}} токена. Запустить снова после удаления — бесплатно.",
    "С баланса один раз спишется {{price}} токенов. Запустить снова после удаления — бесплатно.",
  ],
  [
    "«{{name}}» теперь стоит {{price}} токен. Купить по новой цене?",
    "«{{name}}» теперь стоит {{price}} токена. Купить по новой цене?",
    "«{{name}}» теперь стоит {{price}} токенов. Купить по новой цене?",
  ],
];

/** Keys that are written in the plural and so differ from their form for 1. */
const PLURALS_BY_KEY: Record<string, [one: string, few: string, many: string]> = {
  "{{count}} непрочитанных": [
    "{{count}} непрочитанное",
    "{{count}} непрочитанных",
    "{{count}} непрочитанных",
  ],
  "{{count}} непрочитанных сообщений": [
    "{{count}} непрочитанное сообщение",
    "{{count}} непрочитанных сообщения",
    "{{count}} непрочитанных сообщений",
  ],
  "{{count}} новых": ["{{count}} новое", "{{count}} новых", "{{count}} новых"],
  "Найдено {{count}} пользователей": [
    "Найден {{count}} пользователь",
    "Найдено {{count}} пользователя",
    "Найдено {{count}} пользователей",
  ],
  "Прокрутить к {{count}} новым сообщениям": [
    "Прокрутить к {{count}} новому сообщению",
    "Прокрутить к {{count}} новым сообщениям",
    "Прокрутить к {{count}} новым сообщениям",
  ],
};

const pluralEntries = (key: string, [one, few, many]: [string, string, string]) => [
  [`${key}_one`, one],
  [`${key}_few`, few],
  [`${key}_many`, many],
  [`${key}_other`, few],
];

export const RU_DICTIONARY: Record<string, string> = {
  ...Object.fromEntries(PLURALS.flatMap((forms) => pluralEntries(forms[0], forms))),
  ...Object.fromEntries(Object.entries(PLURALS_BY_KEY).flatMap(([key, forms]) => pluralEntries(key, forms))),

  "access.noChat": "Нет доступа к Чатам для вашей роли",
  "access.noKanban": "Нет доступа к Канбан для вашей роли",
  "apps.update": "Обновить",

  "call.participantsLabel": "Участники звонка",

  "call.room.activeAria": "Идёт звонок",
  "call.room.inCall": "в звонке",

  "common.cancel": "Отмена",
  "common.loading": "Загрузка...",
  "common.loadingError": "Не удалось загрузить данные",
  "common.retry": "Повторить",
  "common.save": "Сохранить",

  "docsV2.author.editedBy": "Изменил(а) {{name}}",
  "docsV2.citation.loadingDocument": "Документ…",
  "docsV2.citation.openAria": "Открыть документ {{title}}",
  "docsV2.citation.stale": "устарело",
  "docsV2.citation.tombstone.blockMissing": "Фрагмент был изменён",
  "docsV2.citation.tombstone.deleted": "Документ недоступен",
  "docsV2.composer.quoteError": "Не удалось вставить цитату",
  "docsV2.export.clipboard": "Скопировать текст",
  "docsV2.export.error": "Не удалось экспортировать документ",
  "docsV2.export.html": "HTML",
  "docsV2.export.markdown": "Markdown",
  "docsV2.export.pdf": "PDF",
  "docsV2.export.pdfLoadFailed": "Не удалось подготовить PDF",
  "docsV2.export.print": "Печать",
  "docsV2.export.success": "Документ экспортирован",
  "docsV2.export.title": "Экспорт",
  "docsV2.history.comingSoon": "История версий скоро появится",
  "docsV2.history.empty": "История пуста",
  "docsV2.history.loadError": "Не удалось загрузить историю",
  "docsV2.history.previewUnavailable": "Эту версию нельзя посмотреть",
  "docsV2.history.title": "История версий",
  "docsV2.saveStatus.creating": "Создаём документ…",
  "docsV2.saveStatus.loading": "Загрузка…",
  "docsV2.saveStatus.saved": "Все изменения сохранены",
  "docsV2.saveStatus.saving": "Сохраняем…",

  "nav.settings": "Настройки",
  "sidebar.channels.title": "Каналы",
  "sidebar.streams.title": "Команды",
  "stream.settings.noAccess": "Нет доступа к настройкам этой команды.",
  "team.new.placeholder": "Название тимы",
  "team.new.title": "Новая тима",
  "team.settings.noAccess": "У вас нет прав на редактирование этой тимы.",
  "team.settings.title": "Настройки тимы",
};
