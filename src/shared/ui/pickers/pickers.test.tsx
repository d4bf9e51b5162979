/*
 * Mounts the pickers on a page and drives them by clicks and key events, then reads the outcome
 * from the DOM. `Field` owns the chosen ids for `MultiSelect` and prints them in an `output`, so a
 * test can compare the choice with the state of the list. The dialog test looks at focus and text
 * selection instead.
 */
import { act, useState } from "react";
import { expect, test } from "vitest";
import { showOnTestPage } from "../showOnTestPage";
import { ChatPickerDialog } from "./ChatPickerDialog";
import { ChatPickerSearchField } from "./ChatPickerSearchField";
import { MultiSelect } from "./MultiSelect";

/**
 * Searches the whole document afresh at each call, so a closed list simply gives an empty array.
 */
const options = () => [...document.querySelectorAll<HTMLElement>("[role=option]")];

const choose = (...names: string[]) =>
  act(async () => {
    // The options are looked up again for each name, as an earlier click may have rerendered or
    // closed the list. A name without an option is passed over silently.
    for (const name of names)
      options()
        .find(({ textContent }) => textContent === name)
        ?.click();
  });

function Field({ multiple, disabled }: { multiple: boolean; disabled?: boolean }) {
  // Анна is chosen from the start, so the first click on her takes the choice back.
  const [ids, setIds] = useState(["1"]);
  const people = [
    { id: "1", label: "Анна" },
    { id: "2", label: "Илья" },
  ];
  return (
    <>
      <output>{ids.join()}</output>
      <MultiSelect
        options={people}
        selectedIds={ids}
        onChange={setIds}
        multiple={multiple}
        disabled={disabled ?? false}
      />
    </>
  );
}

test("a field for one option closes with a new choice and stays open when the choice is taken back", async () => {
  const { host } = await showOnTestPage(<Field multiple={false} />);
  const chosen = () => host.querySelector("output")?.textContent;
  const open = () => act(async () => host.querySelector("button")?.click());

  await open();
  await choose("Анна");
  expect([chosen(), options().length]).toEqual(["", 2]);
  await choose("Илья");
  expect([chosen(), options().length]).toEqual(["2", 0]);
});

test("a cross takes its option away and leaves the list closed; a disabled field does not open", async () => {
  const { host, show } = await showOnTestPage(<Field multiple disabled />);
  await act(async () => host.querySelector("button")?.click());
  expect(options()).toHaveLength(0);

  await show(<Field multiple />);
  await act(async () => host.querySelector<HTMLElement>('[aria-label="Убрать Анна"]')?.click());
  expect(host.querySelector("output")?.textContent).toBe("");
  expect(options()).toHaveLength(0);
});

test("who has ticked somebody types the next name over the last", async () => {
  await showOnTestPage(
    <ChatPickerDialog
      open
      onOpenChange={() => {}}
      title="Новый чат"
      subtitle=""
      panel={
        <>
          <ChatPickerSearchField value="ки" onChange={() => {}} placeholder="" />
          <input type="checkbox" />
        </>
      }
    />,
  );
  const tick = document.querySelector<HTMLElement>("[type=checkbox]");
  const field = document.querySelector<HTMLInputElement>("[type=search]");
  // The event must bubble for handlers on ancestors of the checkbox to get it.
  const press = (key: string) =>
    act(async () => tick?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
  tick?.focus();
  // Space is the checkbox's own key, so focus has to stay there.
  await press(" ");
  expect(document.activeElement).toBe(tick);
  await press("с");
  expect(document.activeElement).toBe(field);
  // "ки" has two characters, so 0 to 2 selects all of it and the next letter typed replaces it.
  expect([field?.selectionStart, field?.selectionEnd]).toEqual([0, 2]);
});
