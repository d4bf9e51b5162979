import { CircleAlert, CircleCheck, Clock, LoaderCircle, type LucideIcon, RotateCw } from "lucide-react";
import type { ForwardStatus } from "@/features/forward/forwardInto";
import { type ForwardTarget, forwardTargetKey } from "@/features/forward/forwardTargets";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ForwardTargetAvatar } from "./ForwardTargetAvatar";

interface ForwardProgressRow {
  target: ForwardTarget;
  status: ForwardStatus;
}

interface ForwardProgressListProps {
  rows: readonly ForwardProgressRow[];
  onRetry: (target: ForwardTarget) => void;
}

export function ForwardProgressList({ rows, onRetry }: ForwardProgressListProps) {
  return (
    <ul className="min-h-0 overflow-y-auto p-2">
      {rows.map(({ target, status }) => (
        <ProgressRow
          key={forwardTargetKey(target)}
          target={target}
          status={status}
          onRetry={() => onRetry(target)}
        />
      ))}
    </ul>
  );
}

const LOOKS: Record<ForwardStatus["phase"], { label: string; Icon: LucideIcon; className: string }> = {
  pending: { label: "В очереди", Icon: Clock, className: "text-faint-foreground" },
  forwarding: { label: "Пересылаем…", Icon: LoaderCircle, className: "animate-spin text-primary" },
  done: { label: "Отправлено", Icon: CircleCheck, className: "text-success" },
  error: { label: "Не удалось отправить", Icon: CircleAlert, className: "text-destructive" },
};

function ProgressRow({ target, status, onRetry }: ForwardProgressRow & { onRetry: () => void }) {
  const { t } = useI18n();
  const { label, Icon, className } = LOOKS[status.phase];
  const isFailed = status.phase === "error";
  return (
    <li
      className={mergeClassNames(
        "flex min-h-13 items-center gap-2.5 rounded-lg px-2 py-1.5",
        isFailed && "bg-destructive-soft",
      )}
    >
      <ForwardTargetAvatar target={target} />
      <span className="min-w-0 flex-1">
        <bdi className="block truncate font-medium text-sm">{target.title}</bdi>
        <span
          role="status"
          className={mergeClassNames("block text-muted-foreground text-xs", isFailed && "text-destructive")}
        >
          {isFailed ? status.error : t(label)}
        </span>
      </span>
      {isFailed ? (
        <Button
          size="sm"
          variant="outline"
          aria-label={t("Повторить отправку в {{title}}", { title: target.title })}
          onClick={onRetry}
        >
          <RotateCw aria-hidden className="size-3.5" />
          {t("Повторить")}
        </Button>
      ) : (
        <Icon aria-hidden className={mergeClassNames("me-1 size-[18px] shrink-0", className)} />
      )}
    </li>
  );
}
