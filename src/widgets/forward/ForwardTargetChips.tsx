import { X } from "lucide-react";
import { type ForwardTarget, forwardTargetKey } from "@/features/forward/forwardTargets";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ForwardTargetAvatar } from "./ForwardTargetAvatar";

interface ForwardTargetChipsProps {
  targets: readonly ForwardTarget[];
  onRemove: (target: ForwardTarget) => void;
}

export function ForwardTargetChips({ targets, onRemove }: ForwardTargetChipsProps) {
  const { t } = useI18n();
  if (targets.length === 0) return null;
  return (
    <ul className="flex flex-wrap gap-1.5">
      {targets.map((target) => (
        <li
          key={forwardTargetKey(target)}
          title={target.title}
          className="flex h-7 max-w-44 items-center gap-1.5 rounded-full bg-accent ps-1 font-medium text-xs max-md:h-9"
        >
          <ForwardTargetAvatar target={target} size="xs" />
          <bdi className="truncate">{target.title}</bdi>
          <button
            type="button"
            aria-label={t("Убрать {{title}}", { title: target.title })}
            onClick={(event) => {
              ignoreSecondPress(event);
              onRemove(target);
            }}
            className="flex size-7 shrink-0 items-center justify-center rounded-full text-muted-foreground outline-none hover:text-foreground focus-visible:focus-ring-inside max-md:size-9"
          >
            <X aria-hidden className="size-3.5" />
          </button>
        </li>
      ))}
    </ul>
  );
}
