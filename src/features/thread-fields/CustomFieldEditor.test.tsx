import { act } from "react";
import { expect, test, vi } from "vitest";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { CustomFieldEditor } from "./CustomFieldEditor";

const onSave = vi.fn(async () => {});
const filledWith = (value: string) => (
  <CustomFieldEditor
    field={{ id: "1", name: "Адрес", type: "TEXT" } as CustomFieldDefinition}
    value={value}
    onSave={onSave}
  />
);

test("who types a letter and takes it away again leaves what a colleague writes into the field", async () => {
  const { host, show } = await showOnTestPage(filledWith("Ленина, 1"));
  const field = host.querySelector("input");
  const type = (text: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
      field?.dispatchEvent(new Event("input", { bubbles: true }));
    });
  field?.focus();
  await type("Ленина, 12");
  await show(filledWith("Мира, 5"));
  await type("Ленина, 1");
  await act(async () => field?.blur());
  expect(field?.value).toBe("Мира, 5");
  expect(onSave).not.toHaveBeenCalled();

  // What couldn't be saved stays in the field, and is a change when it is tried again.
  onSave.mockRejectedValueOnce(new Error("refused"));
  field?.focus();
  await type("Ленина, 1");
  await act(async () => field?.blur());
  await act(async () => field?.focus());
  await act(async () => field?.blur());
  expect(onSave.mock.calls).toEqual([["Ленина, 1"], ["Ленина, 1"]]);
});
