import { act, useState } from "react";
import { expect, test } from "vitest";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { CustomFieldRowEditor } from "./CustomFieldRowEditor";

const HOURS = { id: "1", name: "Часы", type: "NUMBER", enabled: true, defaultValue: "8" };
let kept = HOURS as CustomFieldDefinition;

function Row() {
  const [field, setField] = useState(kept);
  kept = field;
  const update = (changes: object) => setField({ ...field, ...changes });
  return <CustomFieldRowEditor field={field} isAdded={false} onUpdate={update} onRemove={() => {}} />;
}

test("a field's first value is a number, and stays as it was while something else is typed", async () => {
  const { host } = await showOnTestPage(<Row />);
  const field = host.querySelector<HTMLInputElement>("input[inputmode=decimal]");
  const type = (text: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
      field?.dispatchEvent(new Event("input", { bubbles: true }));
    });
  field?.focus();
  await type("24");
  expect(kept.defaultValue).toBe("24");
  await type("24-30");
  await act(async () => field?.blur());
  expect([kept.defaultValue, field?.value, field?.ariaInvalid]).toEqual(["8", "24-30", "true"]);
  await type("1,5");
  await act(async () => field?.blur());
  expect([kept.defaultValue, field?.value]).toEqual(["1.5", "1,5"]);
});
