import type { QueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { create } from "zustand";
import { streamSettingsChanged } from "@/entities/stream-settings/bodies";
import { rebaseEdit, type StreamSettingsEdit } from "@/entities/stream-settings/rebaseEdit";
import { readStreamSettings, type StreamSettings } from "@/entities/stream-settings/records";
import { updateStreamFrom } from "@/entities/stream-settings/saveStream";
import { getStream } from "@/entities/streams/api";
import type { StreamKey } from "@/entities/streams/cache";
import { mayBeDone } from "@/shared/lib/http/makeOnce";
import { mergeText } from "@/shared/lib/merge/mergeText";
import { askBeforeLeaving } from "@/shared/lib/page-lifecycle/askBeforeLeaving";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { keepNewStreamTexts, readNewStreamTexts } from "./newStreamTexts";

interface Edit extends StreamSettingsEdit {
  isSaving: boolean;
}

/** Edits outlive their forms: one may look something up elsewhere, and come back. */
const useEdits = create<Record<string, Edit | undefined>>()(() => ({}));
registerResetStep(() => useEdits.setState({}, true));
askBeforeLeaving(useEdits);

const keyOf = (teamId: string, streamId: string | null) => `${teamId} ${streamId ?? "new"}`;

const updateEdit = (key: string, next: (known: Edit | undefined) => Edit | undefined) =>
  useEdits.setState((edits) => ({ [key]: next(edits[key]) }));

const ifUnsaved = (edit: Edit): Edit | undefined =>
  edit.isSaving || edit.sent || streamSettingsChanged(edit.now, edit.baseline) ? edit : undefined;

export const useHasUnsavedSettings = (teamId: string, streamId: string): boolean =>
  useEdits((edits) => edits[keyOf(teamId, streamId)] !== undefined);

/**
 * A changed copy of the loaded settings, of a new stream without `streamId`. What others change meanwhile comes in
 * beside the changes.
 */
export function useStreamSettingsEdit(
  teamId: string,
  streamId: string | null,
  loaded: StreamSettings | undefined,
) {
  const key = keyOf(teamId, streamId);
  const edit = useEdits((edits) => edits[key]);
  const isSaving = edit?.isSaving ?? false;

  const takeIn = useEffectEvent((newest: StreamSettings) =>
    updateEdit(key, (known) => known && ifUnsaved({ ...known, ...rebaseEdit(known, newest) })),
  );
  useEffect(() => {
    // While a save runs they may have what it has sent, which isn't a change of somebody else.
    if (streamId && loaded && !isSaving) takeIn(loaded);
  }, [streamId, loaded, isSaving]);

  const change = (changes: Partial<StreamSettings>) => {
    updateEdit(key, (known) => {
      const before = known ?? (loaded && { now: loaded, baseline: loaded, isSaving: false });
      return before && ifUnsaved({ ...before, now: { ...before.now, ...changes } });
    });
    if (!streamId) keepNewStreamTexts(teamId, useEdits.getState()[key]?.now);
  };
  const takeUpTexts = useEffectEvent(() => {
    const texts = edit ? null : readNewStreamTexts(teamId);
    if (texts) change(texts);
  });
  const isNewLoaded = !streamId && loaded !== undefined;
  useEffect(() => {
    if (isNewLoaded) takeUpTexts();
  }, [isNewLoaded]);

  return {
    current: edit?.now ?? loaded,
    baseline: edit?.baseline ?? loaded,
    isDirty: edit !== undefined,
    isSaving,
    change,
    setSaving(next: boolean) {
      updateEdit(key, (known) => known && ifUnsaved({ ...known, isSaving: next }));
    },
    discard() {
      updateEdit(key, () => undefined);
      if (!streamId) keepNewStreamTexts(teamId, undefined);
    },
  };
}

/** Sends the changes on top of what the service has by now. What is changed while it runs is still unsaved then. */
export async function saveStreamEdit(client: QueryClient, stream: StreamKey): Promise<void> {
  const key = keyOf(stream.teamId, stream.streamId);
  const newest = readStreamSettings(await getStream(stream.teamId, stream.streamId));
  const edit = useEdits.getState()[key];
  if (!edit) return;
  const { baseline, now: sent } = rebaseEdit(edit, newest);
  updateEdit(key, () => ({ ...edit, baseline, now: sent, sent }));
  const name = sent.name.trim();
  const description = mergeText(baseline.description, sent.description, newest.description);
  const settle = (change: (edit: Edit) => StreamSettingsEdit) =>
    updateEdit(key, (known) => known && ifUnsaved({ ...change(known), sent: undefined, isSaving: false }));
  try {
    const saved = await updateStreamFrom(client, stream, { ...sent, name, description }, newest);
    settle((known) => rebaseEdit({ ...known, baseline: sent }, saved));
  } catch (error) {
    if (!mayBeDone(error)) settle((known) => known);
    throw error;
  }
}
