import type { MediaCacheSettings } from "@/shared/lib/desktop/contract";
import { formatByteSize } from "@/shared/lib/format/fileSize";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MediaCacheUsage } from "@/shared/lib/media-cache/desktopMediaCache";
import { Select, SelectContent, SelectItem, SelectTrigger } from "@/shared/ui/Select";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";

interface Option {
  value: number | null;
  text: string;
}

const GIB = 1024 ** 3;
const LIMITS: readonly Option[] = [
  { value: GIB, text: "1 ГБ" },
  { value: 2 * GIB, text: "2 ГБ" },
  { value: 5 * GIB, text: "5 ГБ" },
  { value: 10 * GIB, text: "10 ГБ" },
  { value: null, text: "Без ограничений" },
];

const DAY_MS = 24 * 60 * 60 * 1000;
const KEEPING_TIMES: readonly Option[] = [
  { value: 3 * DAY_MS, text: "3 дня" },
  { value: 7 * DAY_MS, text: "Неделя" },
  { value: 30 * DAY_MS, text: "Месяц" },
  { value: null, text: "Всегда" },
];

interface DesktopStorageGroupsProps {
  usage: MediaCacheUsage;
  onSettings(settings: MediaCacheSettings): void;
}

/** What the application keeps on the disk, how much of it and how long. */
export function DesktopStorageGroups({
  usage: { byKind, totalBytes, settings },
  onSettings,
}: DesktopStorageGroupsProps) {
  const { t } = useI18n();
  return (
    <>
      <SettingsGroup
        title={t("Память на этом компьютере")}
        note={t(
          "Открытые фото, видео и голосовые хранятся на диске и показываются без загрузки — даже после перезапуска. Крупные видео сохраняются после первого просмотра.",
        )}
      >
        <SettingsRow label={t("Фото")} value={formatByteSize(byKind.image)} />
        <SettingsRow label={t("Видео")} value={formatByteSize(byKind.video)} />
        <SettingsRow label={t("Голосовые и аудио")} value={formatByteSize(byKind.audio)} />
        {byKind.other > 0 && <SettingsRow label={t("Другое")} value={formatByteSize(byKind.other)} />}
        <SettingsRow label={t("Всего")} value={formatByteSize(totalBytes)} />
      </SettingsGroup>
      <SettingsGroup>
        <ChoiceRow
          label={t("Максимальный объём памяти")}
          sub={t("Сверх лимита удаляется то, что давно не открывали")}
          options={LIMITS}
          value={settings.limitBytes}
          onChange={(limitBytes) => onSettings({ ...settings, limitBytes })}
        />
        <ChoiceRow
          label={t("Хранить медиа")}
          sub={t("Срок считается с последнего открытия файла")}
          options={KEEPING_TIMES}
          value={settings.keepMs}
          onChange={(keepMs) => onSettings({ ...settings, keepMs })}
        />
      </SettingsGroup>
    </>
  );
}

interface ChoiceRowProps {
  label: string;
  sub: string;
  options: readonly Option[];
  value: number | null;
  onChange(value: number | null): void;
}

function ChoiceRow({ label, sub, options, value, onChange }: ChoiceRowProps) {
  const { t } = useI18n();
  const chosen = options.find((option) => option.value === value);
  return (
    <SettingsRow
      label={label}
      sub={sub}
      control={
        <Select value={value} onValueChange={onChange}>
          <SelectTrigger aria-label={label} className="w-44 data-placeholder:text-foreground">
            <span className="truncate">{chosen && t(chosen.text)}</span>
          </SelectTrigger>
          <SelectContent>
            {options.map((option) => (
              <SelectItem key={option.text} value={option.value}>
                {t(option.text)}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      }
    />
  );
}
