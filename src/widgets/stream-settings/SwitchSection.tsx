import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Switch } from "@/shared/ui/Switch";
import { SettingsSection } from "@/shared/ui/settings/SettingsCard";

interface SwitchSectionProps {
  id: string;
  title: string;
  subtitle: string;
  /** What holds now, on and off. */
  captions: readonly [on: string, off: string];
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

/** Takes Russian texts, and shows them in the language of the viewer. */
export function SwitchSection({
  id,
  title,
  subtitle,
  captions: [on, off],
  checked,
  disabled,
  onChange,
}: SwitchSectionProps) {
  const { t } = useI18n();
  return (
    <SettingsSection
      id={id}
      title={t(title)}
      subtitle={t(subtitle)}
      aside={
        <span className="flex items-center gap-3 text-muted-foreground text-xs">
          <span className="max-w-36 text-end">{t(checked ? on : off)}</span>
          <Switch aria-label={t(title)} checked={checked} disabled={disabled} onCheckedChange={onChange} />
        </span>
      }
    />
  );
}
