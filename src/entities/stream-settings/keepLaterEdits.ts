import { toWireEntityId } from "@/shared/lib/wire/wireId";
import type { StreamSettings } from "./records";

interface Named {
  id: string;
  name: string;
}

/**
 * What was changed while a save ran, on top of what the service made of the rest. `sent` is what the form held when
 * the save began.
 */
export function keepLaterEdits(
  now: StreamSettings,
  sent: StreamSettings,
  saved: StreamSettings,
): StreamSettings {
  const later = Object.entries(now).filter(([key, value]) => value !== sent[key as keyof StreamSettings]);
  const merged: StreamSettings = { ...saved, ...Object.fromEntries(later) };
  return {
    ...merged,
    statuses: withSavedIds(merged.statuses, sent.statuses, saved.statuses),
    customFields: withSavedIds(merged.customFields, sent.customFields, saved.customFields).map((field) => {
      const savedField = saved.customFields.find(({ id }) => id === field.id);
      if (!field.values || !savedField?.values) return field;
      const sentField = sent.customFields.find(({ id, name }) => id === field.id || name === savedField.name);
      return { ...field, values: withSavedIds(field.values, sentField?.values ?? [], savedField.values) };
    }),
  };
}

/** Without the ids that new entries have by now, the next save would make them once more. */
function withSavedIds<Entry extends Named>(
  now: Entry[],
  sent: readonly Entry[],
  saved: readonly Entry[],
): Entry[] {
  const known = new Set(sent.map(({ id }) => id));
  const fresh = saved.filter(({ id }) => !known.has(id));
  const ids = new Map<string, string>();
  for (const { id, name } of sent) {
    if (toWireEntityId(id) !== null) continue;
    const [match] = fresh.splice(
      fresh.findIndex((entry) => entry.name === name),
      1,
    );
    if (match?.name === name) ids.set(id, match.id);
  }
  return now.map((entry) => ({ ...entry, id: ids.get(entry.id) ?? entry.id }));
}
