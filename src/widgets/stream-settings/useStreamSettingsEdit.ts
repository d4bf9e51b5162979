import { useState } from "react";
import { streamSettingsChanged } from "@/entities/stream-settings/bodies";
import { keepLaterEdits } from "@/entities/stream-settings/keepLaterEdits";
import type { StreamSettings } from "@/entities/stream-settings/records";

interface Edit {
  now: StreamSettings;
  /** What the edit began with: only what differs from it is saved. */
  baseline: StreamSettings;
}

/** A changed copy of the loaded settings. While it has changes, newer settings don't take them away. */
export function useStreamSettingsEdit(loaded: StreamSettings | undefined) {
  const [edit, setEdit] = useState<Edit | null>(null);
  const current = edit?.now ?? loaded;
  return {
    current,
    baseline: edit?.baseline ?? loaded,
    isDirty: edit !== null,
    change(changes: Partial<StreamSettings>) {
      setEdit((known) => {
        const before = known ?? (loaded && { now: loaded, baseline: loaded });
        if (!before) return null;
        const now = { ...before.now, ...changes };
        return streamSettingsChanged(now, before.baseline) ? { now, baseline: before.baseline } : null;
      });
    },
    /** `sent` is what the form held when the save began; what was changed since is still unsaved. */
    settle(sent: StreamSettings, saved: StreamSettings) {
      setEdit((known) => {
        if (!known || known.now === sent) return null;
        const now = keepLaterEdits(known.now, sent, saved);
        return streamSettingsChanged(now, saved) ? { now, baseline: saved } : null;
      });
    },
  };
}
