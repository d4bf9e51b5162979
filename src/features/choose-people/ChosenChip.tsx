import { X } from "lucide-react";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ChoiceAvatar } from "./ChoiceAvatar";
import type { Choice } from "./choices";

interface ChosenChipProps {
  choice: Choice;
  /** Follows the name. */
  note?: string;
  onRemove: () => void;
}

/** Somebody who was chosen. */
export function ChosenChip({ choice, note, onRemove }: ChosenChipProps) {
  const { t } = useI18n();
  const { name } = choice;
  return (
    <span className="inline-flex h-7 items-center gap-1.5 rounded-full bg-muted ps-1 text-xs max-md:h-9">
      <ChoiceAvatar choice={choice} size="xs" />
      <bdi className="max-w-35 truncate">{name}</bdi>
      {note && <span className="text-muted-foreground">{note}</span>}
      <button
        type="button"
        aria-label={t("Убрать {{name}}", { name })}
        onClick={(event) => {
          ignoreSecondPress(event);
          onRemove();
        }}
        className="flex size-7 items-center justify-center rounded-full text-muted-foreground outline-none hover:text-foreground focus-visible:focus-ring-inside max-md:size-9"
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </span>
  );
}
