import { create } from "zustand";
import { streamSettingsChanged } from "@/entities/stream-settings/bodies";
import { keepLaterEdits } from "@/entities/stream-settings/keepLaterEdits";
import type { StreamSettings } from "@/entities/stream-settings/records";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface Edit {
  now: StreamSettings;
  /** What the edit began with: only what differs from it is saved. */
  baseline: StreamSettings;
  isSaving: boolean;
}

/** They outlive their forms: one may look something up elsewhere, and come back. */
const useEdits = create<Record<string, Edit | undefined>>()(() => ({}));
registerResetStep(() => useEdits.setState({}, true));

const keyOf = (teamId: string, streamId: string | null) => `${teamId} ${streamId ?? "new"}`;

const ifUnsaved = (edit: Edit): Edit | undefined =>
  edit.isSaving || streamSettingsChanged(edit.now, edit.baseline) ? edit : undefined;

export const useHasUnsavedSettings = (teamId: string, streamId: string): boolean =>
  useEdits((edits) => edits[keyOf(teamId, streamId)] !== undefined);

/**
 * A changed copy of the loaded settings, of a new stream without `streamId`. While it has changes, newer settings
 * don't take them away.
 */
export function useStreamSettingsEdit(
  teamId: string,
  streamId: string | null,
  loaded: StreamSettings | undefined,
) {
  const key = keyOf(teamId, streamId);
  const edit = useEdits((edits) => edits[key]);
  const update = (next: (known: Edit | undefined) => Edit | undefined) =>
    useEdits.setState((edits) => ({ [key]: next(edits[key]) }));
  return {
    current: edit?.now ?? loaded,
    baseline: edit?.baseline ?? loaded,
    isDirty: edit !== undefined,
    isSaving: edit?.isSaving ?? false,
    change(changes: Partial<StreamSettings>) {
      update((known) => {
        const before = known ?? (loaded && { now: loaded, baseline: loaded, isSaving: false });
        return before && ifUnsaved({ ...before, now: { ...before.now, ...changes } });
      });
    },
    setSaving(isSaving: boolean) {
      update((known) => known && ifUnsaved({ ...known, isSaving }));
    },
    /** `sent` is what the form held when the save began; what was changed since is still unsaved. */
    settle(sent: StreamSettings, saved: StreamSettings) {
      update((known) => {
        if (!known) return undefined;
        const now = known.now === sent ? saved : keepLaterEdits(known.now, sent, saved);
        return ifUnsaved({ now, baseline: saved, isSaving: false });
      });
    },
    discard: () => update(() => undefined),
  };
}
