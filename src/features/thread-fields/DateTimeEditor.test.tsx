/*
 * Walks one editor through a refused save by passing it new values, as the cache would: the
 * hoped-for time, the old one again, then a different one.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { DateTimeEditor } from "./DateTimeEditor";

test("a refused time stays as it was typed, though it was shown at once; somebody else's takes its place", async () => {
  // Without an offset the string is read as local time, which keeps the expected texts the same in
  // every time zone.
  const at = (time: string) => Date.parse(`2040-05-10T${time}`);
  let refuse = () => {};
  const edit = (value: number) => (
    <DateTimeEditor
      value={value}
      defaultTime="23:59"
      clearLabel="Убрать"
      onApply={() => new Promise((_, reject) => (refuse = () => reject(new Error("refused"))))}
      onDone={() => {}}
    />
  );
  const { host, show } = await showOnTestPage(edit(at("09:00")));
  const field = host.querySelector<HTMLInputElement>("input[type=time]");
  await act(async () => {
    // React remembers the last value set through the element itself and would ignore an input
    // event that brings the same one, so the prototype's setter is called instead.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, "10:15");
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await act(async () => host.querySelector("form")?.requestSubmit());
  await show(edit(at("10:15")));
  await act(async () => refuse());
  // What is taken back from the cache comes to the screen later than the refusal.
  await show(edit(at("09:00")));
  expect(host.querySelector("[role=alert]")?.textContent).toBe("Не удалось сохранить");
  expect(host.querySelector<HTMLInputElement>("input[type=time]")?.value).toBe("10:15");

  // 12:00 is neither the old 09:00 nor the refused 10:15, so it must replace what was typed.
  await show(edit(at("12:00")));
  expect(host.querySelector<HTMLInputElement>("input[type=time]")?.value).toBe("12:00");
});
