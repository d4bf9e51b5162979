import { Select as Kit } from "@base-ui/react/select";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Select, SelectContent } from "@/shared/ui/Select";
import { EmojiText } from "./EmojiText";

const HANDS = ["👋", "👋🏻", "👋🏼", "👋🏽", "👋🏾", "👋🏿"];
const TONE_NAMES = ["Без тона", "Очень светлый", "Светлый", "Средний", "Тёмный", "Очень тёмный"];

interface SkinToneSelectProps {
  tone: number;
  onChange: (tone: number) => void;
}

export function SkinToneSelect({ tone, onChange }: SkinToneSelectProps) {
  const { t } = useI18n();
  return (
    <Select value={tone} onValueChange={(next) => next !== null && onChange(next)}>
      <Kit.Trigger
        aria-label={t("Тон кожи")}
        title={t("Тон кожи")}
        render={<Button variant="ghost" size="icon" className="size-9 text-xl" />}
      >
        <EmojiText text={HANDS[tone] ?? ""} />
      </Kit.Trigger>
      <SelectContent align="end" aria-label={t("Тон кожи")} className="flex min-w-0">
        {HANDS.map((hand, index) => (
          <Kit.Item
            key={hand}
            value={index}
            aria-label={t(TONE_NAMES[index] ?? "")}
            className="flex size-9 cursor-default items-center justify-center rounded-md text-xl outline-none data-highlighted:bg-accent data-selected:bg-primary-soft"
          >
            <EmojiText text={hand} />
          </Kit.Item>
        ))}
      </SelectContent>
    </Select>
  );
}
