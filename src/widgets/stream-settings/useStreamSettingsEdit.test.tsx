import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { newStreamSettings, type StreamSettings } from "@/entities/stream-settings/records";
import { useStreamSettings } from "@/entities/stream-settings/useStreamSettings";
import type { StreamKey } from "@/entities/streams/cache";
import type { Stream } from "@/entities/streams/records";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { saveStreamEdit, useStreamSettingsEdit } from "./useStreamSettingsEdit";

const { control, place, signIn } = serveTests();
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

type WireStream = Record<"statuses" | "custom_fields" | "admins", { id: number; name: string }[]>;

function OpenForm({ teamId, streamId }: StreamKey) {
  edit = useStreamSettingsEdit(teamId, streamId, useStreamSettings(teamId, streamId).settings);
  return null;
}

/** The settings of a stream, open in one browser, and somebody else who changes them. */
async function openStream() {
  await signIn();
  const client = new QueryClient();
  const stream = { teamId: "default", streamId: place("dev").id };
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => {
    edit.discard();
    root.unmount();
  });
  const open = async () => {
    const last = edit;
    root.render(
      <QueryClientProvider client={client}>
        <OpenForm {...stream} />
      </QueryClientProvider>,
    );
    await vi.waitFor(() => expect(edit !== last && edit.current).toBeTruthy());
  };
  await open();
  const path = `/as/admin/client-api/streams/${stream.streamId}`;
  const read = async () => (await control("GET", path)) as WireStream & Pick<Stream, "title" | "description">;
  const isDrawn = () => new Promise((resolve) => setTimeout(resolve));
  return {
    read,
    open,
    leave: () => root.render(null),
    async change(changes: (now: StreamSettings) => Partial<StreamSettings>) {
      if (edit.current) edit.change(changes(edit.current));
      await isDrawn();
    },
    asColleague: async (changes: (now: WireStream) => Record<string, unknown>) =>
      control("PATCH", path, changes(await read())),
    /** As an event makes the form do. */
    async hear() {
      await client.refetchQueries();
      await isDrawn();
    },
    /** As the form does it. */
    async save() {
      edit.setSaving(true);
      await saveStreamEdit(client, stream).finally(() => edit.setSaving(false));
      await isDrawn();
    },
  };
}

const namesOf = (list: readonly { name: string }[] = []) => list.map(({ name }) => name);
const newStatus = (name: string) => ({
  id: `status_${name}`,
  name,
  color: "#4CAF50",
  position: 9,
  enabled: true,
});
const newField = (name: string, ...options: string[]) => ({
  ...newStatus(name),
  id: `field_${name}`,
  type: "SELECT",
  isRequired: false,
  defaultValue: "",
  values: options.map((option) => ({ ...newStatus(option), default: false })),
});

test.each([true, false])(
  "a save keeps what a colleague did meanwhile; the form heard of it: %s",
  async (hears) => {
    const { asColleague, change, hear, read, save } = await openStream();
    const { custom_fields: fields, description } = await read();
    await change(({ administrators, customFields, statuses }) => ({
      description: `${description}\n\nМоё`,
      statuses: [
        ...statuses.map((status) => (status.name === "Новые" ? { ...status, name: "Свежие" } : status)),
        newStatus("Моё"),
      ],
      customFields: [...customFields, newField("Цвет", "Белый")],
      administrators: [...administrators, { id: place("kira").id, name: "Кира" }],
    }));
    await asColleague(({ admins, custom_fields, statuses }) => ({
      statuses: [...statuses.filter(({ name }) => name !== "Проверка"), { name: "Его" }],
      custom_fields: [...custom_fields, { name: "Вес", type: "NUMBER" }],
      admins: [...admins, { id: place("denis").id }],
      description: `${description}\n\nЕго`,
    }));
    const together = ["Свежие", "В работе", "Готово", "Отложено", "Его", "Моё"];
    if (hears) {
      await hear();
      expect(namesOf(edit.current?.statuses)).toEqual(together);
    }
    await save();
    expect(edit.isDirty).toBe(false);
    const saved = await read();
    expect(namesOf(saved.statuses)).toEqual(together);
    expect(namesOf(saved.custom_fields)).toEqual([...namesOf(fields), "Вес", "Цвет"]);
    expect(saved.admins.map(({ id }) => id)).toEqual(
      expect.arrayContaining([place("kira").id, place("denis").id]),
    );
    expect(saved.description).toBe(`${description}\n\nМоё\n\nЕго`);
  },
);

test("what is changed while a save runs is still unsaved, also when one leaves, and makes nothing twice", async () => {
  const { change, hear, leave, open, read, save } = await openStream();
  const before = await read();
  await change(({ statuses }) => ({
    name: "Пекарня",
    statuses: [...statuses, newStatus("Ждёт"), newStatus("Лишний")],
  }));
  await control("POST", "/rules", { method: "PATCH", path: "/client-api/streams/*", hold: true, times: 1 });
  const saving = save();
  await vi.waitFor(async () => expect((await read()).title).toBe("Пекарня"));
  await hear();
  await change(({ statuses }) => ({
    name: before.title,
    statuses: statuses
      .filter(({ name }) => name !== "Лишний")
      .map((status) => (status.name === "Ждёт" ? { ...status, name: "Ждёт ответа" } : status)),
  }));
  leave();
  await control("DELETE", "/rules");
  await saving;
  await open();
  expect(edit).toMatchObject({ current: { name: before.title }, isDirty: true, isSaving: false });
  await save();
  const saved = await read();
  expect(saved.title).toBe(before.title);
  expect(namesOf(saved.statuses)).toEqual([...namesOf(before.statuses), "Ждёт ответа"]);
});

test("a save whose answer was lost makes nothing twice when it is repeated", async () => {
  const { change, read, save } = await openStream();
  const before = await read();
  await change(({ customFields, statuses }) => ({
    statuses: [...statuses, newStatus("Ждёт")],
    customFields: [...customFields, newField("Цвет", "Белый", "Синий")],
  }));
  await control("POST", "/rules", { method: "PATCH", path: "/client-api/streams/*", lose: true, times: 1 });
  await expect(save()).rejects.toThrow();
  await change(({ customFields }) => ({
    customFields: customFields.map((field) => ({ ...field, name: field.name.replace("Цвет", "Краска") })),
  }));
  await save();
  const saved = await read();
  expect(namesOf(saved.statuses)).toEqual([...namesOf(before.statuses), "Ждёт"]);
  expect(namesOf(saved.custom_fields)).toEqual([...namesOf(before.custom_fields), "Краска"]);
  expect(saved.custom_fields.at(-1)).toMatchObject({ values: [{ name: "Белый" }, { name: "Синий" }] });
});

test("what is taken out again after a lost answer stays out", async () => {
  const { change, read, save } = await openStream();
  const before = await read();
  const { statuses, administrators } = edit.current ?? LOADED;
  await change(() => ({
    statuses: [...statuses, newStatus("Лишний")],
    administrators: [...administrators, { id: place("kira").id, name: "Кира" }],
  }));
  await control("POST", "/rules", { method: "PATCH", path: "/client-api/streams/*", lose: true, times: 1 });
  await expect(save()).rejects.toThrow();
  await change(() => ({ statuses, administrators }));
  await save();
  expect(await read()).toMatchObject({ statuses: before.statuses, admins: before.admins });
  expect(edit.isDirty).toBe(false);
});
