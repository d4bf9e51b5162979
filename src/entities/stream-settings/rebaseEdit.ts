import { mergeFields } from "@/shared/lib/merge/mergeList";
import { toWireEntityId } from "@/shared/lib/wire/wireId";
import { buildStreamPatchBody } from "./bodies";
import type { StreamSettings } from "./records";

export interface StreamSettingsEdit {
  /** The service's settings that the changes were made to: only what differs from them is one. */
  baseline: StreamSettings;
  now: StreamSettings;
  /** What the last save took along. The service may have it although no answer came. */
  sent?: StreamSettings;
}

interface Named {
  id: string;
  name: string;
}

const streamDiffers = (settings: StreamSettings, newest: StreamSettings) =>
  Object.keys(buildStreamPatchBody(settings, newest)).length > 0;

/** The same changes, made to newer settings: what others have done there stays. */
export function rebaseEdit(edit: StreamSettingsEdit, newest: StreamSettings): StreamSettingsEdit {
  const ids = edit.sent ? idsSince(edit.sent, newest) : new Map<string, string>();
  const before = withIds(edit.baseline, ids);
  const sent = edit.sent && withIds(edit.sent, ids);
  const hasArrived = sent && (ids.size > 0 || !streamDiffers(mergeSettings(before, sent, newest), newest));
  // What was taken out here since it was sent would come back as somebody else's.
  const baseline = hasArrived ? sent : before;
  const now = mergeSettings(baseline, withIds(edit.now, ids), newest);
  // Two people's descriptions are put together when they are saved: nothing moves around somebody who is writing.
  const isWriting = now.description !== newest.description;
  return {
    ...edit,
    baseline: isWriting ? { ...newest, description: baseline.description } : newest,
    now,
    sent: hasArrived ? undefined : edit.sent,
  };
}

const mergeSettings = (
  before: StreamSettings,
  mine: StreamSettings,
  newest: StreamSettings,
): StreamSettings => ({
  ...mergeFields(before, mine, newest),
  callAutomation: mergeFields(before.callAutomation, mine.callAutomation, newest.callAutomation),
});

/** By the ids that new entries had here, those that the service gave them: else they would be made once more. */
function idsSince(sent: StreamSettings, newest: StreamSettings): Map<string, string> {
  const ids = new Map<string, string>();
  const find = (entries: readonly Named[] = [], saved: readonly Named[] = []) => {
    const fresh = new Set(saved.filter(({ id }) => !entries.some((entry) => entry.id === id)));
    for (const { id, name } of entries) {
      if (toWireEntityId(id) !== null) continue;
      const match = [...fresh].find((entry) => entry.name === name);
      if (!match) continue;
      fresh.delete(match);
      ids.set(id, match.id);
    }
  };
  find(sent.statuses, newest.statuses);
  find(sent.customFields, newest.customFields);
  for (const { id, values } of sent.customFields) {
    find(values, newest.customFields.find((field) => field.id === (ids.get(id) ?? id))?.values);
  }
  return ids;
}

function withIds(settings: StreamSettings, ids: ReadonlyMap<string, string>): StreamSettings {
  if (ids.size === 0) return settings;
  const named = <Entry extends Named>(entry: Entry) => ({ ...entry, id: ids.get(entry.id) ?? entry.id });
  return {
    ...settings,
    statuses: settings.statuses.map(named),
    customFields: settings.customFields.map((field) => ({
      ...named(field),
      ...(field.values && { values: field.values.map(named) }),
    })),
  };
}
