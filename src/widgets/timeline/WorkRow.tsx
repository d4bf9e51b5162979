import { Check, LoaderCircle, Square } from "lucide-react";
import type { ThreadWork } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";

const DOT_DELAYS_MS = [0, 120, 240];

/** The last row of the timeline while an app prepares its answer: one bubble, however many steps it takes. */
export default function WorkRow({ work: { phases, isStopping, stop } }: { work: ThreadWork }) {
  const { t } = useI18n();
  const done = phases.slice(0, -1);
  return (
    <div className="flex py-1 ps-10">
      <div className="flex min-w-0 items-end gap-4 rounded-bubble border border-bubble-border bg-bubble-other py-1.5 ps-3.5 pe-1.5">
        <div role="status" className="min-w-0 flex-1 py-1.5">
          {done.map((phase) => (
            <p key={phase} className="mb-1 flex items-center gap-2 text-muted-foreground text-ui">
              <Check aria-hidden className="size-4 shrink-0 text-success" />
              <span className="truncate">{phase}</span>
            </p>
          ))}
          <p className="flex items-center gap-2 font-medium text-sm">
            <span aria-hidden className="flex w-4 shrink-0 justify-center gap-0.5">
              {DOT_DELAYS_MS.map((delay) => (
                <span
                  key={delay}
                  className="size-1 animate-pulse rounded-full bg-primary motion-reduce:animate-none"
                  style={{ animationDelay: `${delay}ms` }}
                />
              ))}
            </span>
            <span className="phase-shimmer truncate">{phases.at(-1)}</span>
          </p>
        </div>
        {stop && (
          <button
            type="button"
            aria-label={t("Остановить")}
            title={t("Остановить")}
            disabled={isStopping}
            onClick={stop}
            className="flex size-8 shrink-0 items-center justify-center rounded-full bg-accent outline-none hover:bg-accent-strong focus-visible:focus-ring"
          >
            {isStopping ? (
              <LoaderCircle aria-hidden className="size-4 animate-spin" />
            ) : (
              <Square aria-hidden className="size-3 fill-current" />
            )}
          </button>
        )}
      </div>
    </div>
  );
}
