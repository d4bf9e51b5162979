import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";

/** What can be typed to format a message. */
export function FormattingHelpGroup() {
  const { t } = useI18n();
  const text = t("текст");
  const item = t("пункт");
  const samples: readonly [label: string, sample: string, sub?: string][] = [
    [t("Жирный"), `**${text}**`],
    [t("Курсив"), `*${text}*`],
    [t("Зачёркнутый"), `~~${text}~~`],
    [t("Код в строке"), `\`${t("код")}\``],
    [t("Блок кода"), "```", t("Отдельными строками до и после кода")],
    [t("Цитата"), `> ${text}`, t("В начале строки")],
    [t("Список"), `* ${item}`, t("«+» и «-» в начале строки остаются обычным текстом")],
    [t("Нумерованный список"), `1. ${item}`],
    [t("Вложенный пункт"), `  * ${item}`, t("Два пробела в начале — уровень глубже")],
    [t("Флажок"), `- [ ] ${item}`, t("Отметить флажок может автор сообщения")],
    [t("Заголовок"), `# ${text}`, t("В начале строки")],
    [
      t("Ссылка с подписью"),
      `[${t("подпись")}](${t("адрес")})`,
      t("Адрес сам по себе тоже становится ссылкой"),
    ],
    [t("Разделитель"), "---", t("Отдельной строкой после пустой")],
    [t("Показать символ как есть"), "\\*", t("Обратная косая черта перед символом")],
  ];
  return (
    <SettingsGroup title={t("Форматирование сообщений")}>
      {samples.map(([label, sample, sub]) => (
        <SettingsRow
          key={label}
          label={label}
          sub={sub}
          control={
            <code className="whitespace-pre font-mono text-muted-foreground text-xs [font-variant-ligatures:none]">
              {sample}
            </code>
          }
        />
      ))}
    </SettingsGroup>
  );
}
