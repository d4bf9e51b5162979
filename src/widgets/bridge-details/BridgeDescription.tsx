/*
 * Shows the description of a bridge, as plain text or, for those who manage the bridge, as a field
 * that saves itself. The field keeps its edits on top of the saved text. Each change of the text
 * starts a timer anew, and `save` sends the edits when it runs out or when the field unmounts. A
 * failure is told under the field, or by a toast once the field is gone.
 */
import { FileText } from "lucide-react";
import { useEffect, useEffectEvent, useRef } from "react";
import type { Bridge } from "@/entities/bridges/records";
import { unsavedBridge } from "@/entities/bridges/stores";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { isAbortError } from "@/shared/lib/async/abort";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useItemEdits } from "@/shared/lib/merge/useItemEdits";
import { forgetUnsavedOf } from "@/shared/lib/page-lifecycle/askBeforeLeaving";
import { isAccessDeniedError } from "@/shared/lib/session/errors";
import { appToast } from "@/shared/lib/toast";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Textarea } from "@/shared/ui/Textarea";
import { bridgeSaveErrorText } from "./saveErrorText";
import { useDescribeBridge } from "./useDescribeBridge";

/**
 * Counted from the last change: letters typed at 0, 500 and 900 ms lead to one save, at 1700.
 */
const SAVE_AFTER_MS = 800;

/** What a bridge is for. */
export function BridgeDescription({ bridge, canManage }: { bridge: Bridge; canManage: boolean }) {
  const { t } = useI18n();
  return (
    <section aria-label={t("Описание")}>
      <PanelSectionHeader icon={FileText} title={t("Описание")} />
      {canManage ? (
        <DescriptionField bridgeId={bridge.id} saved={bridge.description ?? ""} />
      ) : (
        <>
          <p className="wrap-anywhere select-text whitespace-pre-line text-sm">
            {bridge.description || <span className="text-muted-foreground">{t("Пусто")}</span>}
          </p>
          <p className="mt-1.5 text-muted-foreground text-xs">
            {t("Изменить может только админ или владелец моста")}
          </p>
        </>
      )}
    </section>
  );
}

/**
 * Saves by itself, at the latest when it goes from the screen. What couldn't be saved is there when one comes back. Key
 * it by the bridge.
 */
export function DescriptionField({ bridgeId, saved }: { bridgeId: string; saved: string }) {
  const { t } = useI18n();
  const keptAs = unsavedBridge(useActiveWorkspaceId() ?? "", bridgeId);
  const edits = useItemEdits({ description: saved }, { keptAs });
  const { description } = edits.values;
  // A ref and not state, because a failure may arrive after the unmount, when no render would
  // bring the callback a new value.
  const isShown = useRef(true);
  // When access is denied the kept text is dropped, as sending it again would be refused too;
  // after other failures it stays. The toast is only for a field that is gone, since otherwise the
  // alert below tells the same.
  const { mutate, error } = useDescribeBridge(bridgeId, (failure) => {
    if (isAccessDeniedError(failure)) forgetUnsavedOf(keptAs);
    if (!isShown.current && !isAbortError(failure)) appToast.error(bridgeSaveErrorText(failure));
  });
  // An effect event sees the latest edits. A plain function caught by the effect below, which runs
  // once, would save the text of the first render. Without changes nothing is sent, so the timer
  // started on mount is harmless.
  const save = useEffectEvent(() => {
    if (edits.isChanged) mutate(edits);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each letter puts it off
  useEffect(() => {
    const timer = setTimeout(save, SAVE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [description]);
  // The flag goes down before the last save, so a failure of that save becomes a toast. The timer
  // has been cleared by then, as cleanups run in the order of the effects. It is raised in the
  // body because React's strict mode runs the cleanup and the effect once more in development.
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      save();
    };
  }, []);

  return (
    <>
      <Textarea
        rows={3}
        value={description}
        placeholder={t("Для чего этот мост")}
        aria-label={t("Описание моста")}
        aria-invalid={error ? true : undefined}
        onChange={({ target }) => edits.change({ description: target.value })}
      />
      {error && (
        <p role="alert" className="mt-1 text-destructive text-xs">
          {bridgeSaveErrorText(error)}
        </p>
      )}
    </>
  );
}
