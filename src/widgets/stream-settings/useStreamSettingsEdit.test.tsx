import { act } from "react";
import { expect, test } from "vitest";
import { newStreamSettings, type StreamSettings } from "@/entities/stream-settings/records";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useStreamSettingsEdit } from "./useStreamSettingsEdit";

const LOADED: StreamSettings = { ...newStreamSettings({ streams: [] }), name: "Кухня" };

let edit: ReturnType<typeof useStreamSettingsEdit>;
function Form({ streamId }: { streamId: string | null }) {
  edit = useStreamSettingsEdit("1", streamId, LOADED);
  return null;
}

test.each(["7", null])("what was changed is there when one returns, until it is discarded", async (id) => {
  const { show } = await showOnTestPage(<Form streamId={id} />);
  await act(async () => edit.change({ name: "Пекарня" }));
  await show(<Form key="another" streamId="8" />);
  expect(edit).toMatchObject({ current: LOADED, isDirty: false });

  await show(<Form streamId={id} />);
  expect(edit.current?.name).toBe("Пекарня");
  await act(async () => edit.discard());
  expect(edit).toMatchObject({ current: LOADED, isDirty: false });
});

test("a save that ends after one has left leaves only what was changed since it began", async () => {
  const { show } = await showOnTestPage(<Form streamId="7" />);
  await act(async () => edit.change({ name: "Пекарня" }));
  const { current: sent = LOADED, settle } = edit;
  await act(async () => edit.setSaving(true));
  await act(async () => edit.change({ name: "Кухня" }));
  await show(null);
  settle(sent, sent);
  await show(<Form streamId="7" />);
  expect(edit).toMatchObject({ current: { name: "Кухня" }, baseline: { name: "Пекарня" }, isSaving: false });
});
