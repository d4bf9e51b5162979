import { Select as Kit } from "@base-ui/react/select";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Select, SelectContent } from "@/shared/ui/Select";
import type { EmojiRecord } from "./catalogue";
import { EmojiText } from "./EmojiText";

interface SkinToneSelectProps {
  /** Shows the tones. */
  hand: EmojiRecord | undefined;
  tone: number;
  onChange: (tone: number) => void;
}

export function SkinToneSelect({ hand, tone, onChange }: SkinToneSelectProps) {
  const { t } = useI18n();
  const hands = hand ? [hand, ...(hand.skins ?? [])] : [];
  return (
    <Select value={tone} onValueChange={(next) => next !== null && onChange(next)}>
      <Kit.Trigger
        aria-label={t("Тон кожи")}
        title={t("Тон кожи")}
        render={<Button variant="ghost" size="icon" className="size-9 text-xl" />}
      >
        <EmojiText text={hands[tone]?.unicode ?? ""} />
      </Kit.Trigger>
      <SelectContent align="end" aria-label={t("Тон кожи")}>
        {hands.map(({ unicode, label }, index) => (
          <Kit.Item
            key={unicode}
            value={index}
            aria-label={label}
            className="flex size-9 cursor-default items-center justify-center rounded-md text-xl outline-none data-highlighted:bg-accent data-selected:bg-primary-soft"
          >
            <EmojiText text={unicode} />
          </Kit.Item>
        ))}
      </SelectContent>
    </Select>
  );
}
