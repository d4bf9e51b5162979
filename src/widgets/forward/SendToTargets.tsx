/*
 * Leads the user through sending in three phases: picking targets, sending, done. The chosen
 * targets and the phase live here, while the result for each target comes from the caller through
 * `states`. Pressing send hands the targets over once; after that the rows are derived again from
 * `states` on each render. The phases only move forward, so choosing anew takes a fresh mount, for
 * example under another `key`.
 */
import { X } from "lucide-react";
import { type ReactNode, type RefObject, useState } from "react";
import type { ForwardStatus } from "@/features/forward/forwardInto";
import { type ForwardTarget, forwardTargetKey } from "@/features/forward/forwardTargets";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { DialogDescription, DialogTitle } from "@/shared/ui/Dialog";
import { ForwardProgressList } from "./ForwardProgressList";
import { ForwardTargetChips } from "./ForwardTargetChips";
import { ForwardTargetPicker } from "./ForwardTargetPicker";

interface SendToTargetsProps {
  teamId: string;
  title: string;
  closeLabel: string;
  sendLabel: string;
  /** By `forwardTargetKey`. */
  states: ReadonlyMap<string, ForwardStatus>;
  /**
   * Called once per mount, with at least one target, since the button is disabled for none.
   */
  onSend: (targets: readonly ForwardTarget[]) => void;
  onRetry: (target: ForwardTarget) => void;
  /**
   * `isDone` is true only when closed from the last phase, so the caller can tell a finished
   * sending from one that was left early.
   */
  onClose: (isDone: boolean) => void;
  searchRef: RefObject<HTMLInputElement | null>;
  /** What is sent. */
  preview?: ReactNode;
  /** Stands above the list to choose from. */
  hint?: ReactNode;
  /** Beside the button that sends. */
  field?: ReactNode;
}

/**
 * Used for the toggle, the picker and the counter, so the three agree on the limit.
 */
const MAX_TARGETS = 5;
const PENDING: ForwardStatus = { phase: "pending" };

/** From choosing where to send to the last answer. */
export function SendToTargets({
  teamId,
  title,
  closeLabel,
  sendLabel,
  states,
  onSend,
  onRetry,
  onClose,
  searchRef,
  preview,
  hint,
  field,
}: SendToTargetsProps) {
  const { t } = useI18n();
  const [phase, setPhase] = useState<"picking" | "sending" | "done">("picking");
  const [targets, setTargets] = useState<readonly ForwardTarget[]>([]);
  // A target without an entry in `states` counts as pending. That covers the moment between
  // pressing send and the first status.
  const rows = targets.map((target) => ({ target, status: states.get(forwardTargetKey(target)) ?? PENDING }));
  const delivered = rows.filter(({ status }) => status.phase === "done").length;
  // Errors count as answers too: with two targets done and one failed, the phase becomes "done"
  // and the header says 2 of 3. `every` would also hold for no rows, but sending can't begin
  // without a target.
  if (
    phase === "sending" &&
    rows.every(({ status }) => status.phase === "done" || status.phase === "error")
  ) {
    // Set during rendering, so React renders again at once without showing the old phase. The
    // check for "sending" keeps this from looping.
    setPhase("done");
  }

  // Serves both the picker and the chips. It works on the updater's own value, so quick clicks in
  // a row don't overwrite each other.
  const toggle = (target: ForwardTarget) =>
    setTargets((chosen) => {
      // Targets are compared by key, not by identity, so the same target from a reloaded list is
      // still recognised.
      const others = chosen.filter((other) => forwardTargetKey(other) !== forwardTargetKey(target));
      // A shorter list means the target was chosen, and this removes it. Otherwise it is appended:
      // from A, B a click on C gives A, B, C. With five chosen, a sixth returns the same array and
      // nothing changes.
      if (others.length < chosen.length) return others;
      return chosen.length < MAX_TARGETS ? [...chosen, target] : chosen;
    });

  const chosenText =
    targets.length > 0
      ? t("Выбрано {{count}} из {{max}}", { count: targets.length, max: MAX_TARGETS })
      : t("Выберите, куда отправить");
  const headings = { picking: title, sending: t("Пересылаем…"), done: t("Готово") };
  return (
    <>
      <header className="flex shrink-0 items-start gap-2 px-4 pt-3.5 pb-3">
        <div className="min-w-0 flex-1">
          <DialogTitle className="pr-0">{headings[phase]}</DialogTitle>
          <DialogDescription aria-live="polite" className="text-xs">
            {phase === "picking"
              ? chosenText
              : t("Отправлено в {{delivered}} из {{total}}", { delivered, total: rows.length })}
          </DialogDescription>
        </div>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={closeLabel}
          className="-me-1"
          onClick={() => onClose(phase === "done")}
        >
          <X aria-hidden />
        </Button>
      </header>
      {phase !== "done" && preview}
      {phase === "picking" ? (
        <>
          {hint}
          <ForwardTargetPicker
            teamId={teamId}
            chosen={targets}
            maxChosen={MAX_TARGETS}
            onToggle={toggle}
            searchRef={searchRef}
          />
        </>
      ) : (
        <ForwardProgressList rows={rows} onRetry={onRetry} />
      )}
      {phase !== "sending" && (
        <footer className="flex shrink-0 flex-col gap-2.5 border-border border-t p-3">
          {phase === "done" ? (
            <Button variant="outline" onClick={() => onClose(true)}>
              {t("Закрыть")}
            </Button>
          ) : (
            <>
              <ForwardTargetChips targets={targets} onRemove={toggle} />
              <div className="flex items-end gap-2">
                {field}
                <Button
                  disabled={targets.length === 0}
                  className={field ? undefined : "flex-1"}
                  onClick={() => {
                    setPhase("sending");
                    // Gets the targets in the order they were chosen, which is also the order of
                    // the progress rows.
                    onSend(targets);
                  }}
                >
                  {sendLabel}
                  {targets.length > 0 && (
                    <span className="-me-1.5 flex h-5 min-w-5 items-center justify-center rounded-full bg-white/20 font-semibold text-tiny">
                      {targets.length}
                    </span>
                  )}
                </Button>
              </div>
            </>
          )}
        </footer>
      )}
    </>
  );
}
