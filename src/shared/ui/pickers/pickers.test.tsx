import { act, useState } from "react";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "../showOnTestPage";
import { ChatPickerDialog } from "./ChatPickerDialog";
import { ChatPickerSearchField } from "./ChatPickerSearchField";
import { MemberMultiPicker } from "./MemberMultiPicker";
import { MultiSelect } from "./MultiSelect";

const options = () => [...document.querySelectorAll<HTMLElement>("[role=option]")];
const optionNames = () => options().map(({ textContent }) => textContent);

const choose = (...names: string[]) =>
  act(async () => {
    for (const name of names)
      options()
        .find(({ textContent }) => textContent === name)
        ?.click();
  });

const search = (text: string) =>
  act(async () => {
    const input = document.querySelector<HTMLInputElement>("[data-slot=command-input]");
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
    setValue?.call(input, text);
    input?.dispatchEvent(new Event("input", { bubbles: true }));
  });

const member = (key: string, name = key, keywords: string[] = []) => ({ key, name, keywords });

function showMembers(names: ReturnType<typeof member>[], onSubmit = vi.fn()) {
  const groups = [
    { key: "team", heading: "Команда", items: names },
    { key: "none", heading: "Никого", description: "Пусто", items: [] },
  ];
  return showOnTestPage(
    <MemberMultiPicker
      groups={groups}
      renderAvatar={(_, mode) => <i className={mode} />}
      onSubmit={onSubmit}
    />,
  );
}

test("people are found by their names and keywords, also two of one name, never by their ids", async () => {
  const { host } = await showMembers([
    member("anna-1", "Олег"),
    member("user:2", "Анна"),
    member("user:3", "Анна", ["Лебедева"]),
  ]);
  expect(host.textContent).not.toContain("Никого");
  await search(" АНН ");
  expect(optionNames()).toEqual(["Анна", "Анна"]);
  await search("лебед");
  expect(optionNames()).toEqual(["Анна"]);
  await search("anna-1");
  expect(optionNames()).toEqual([]);
  expect(host.textContent).toContain("Не найдено");
});

test("who begins with what is typed comes first, until the search is emptied", async () => {
  const names = ["Виталий", "Борис", "Анна Талова", "Тамара"];
  await showMembers(names.map((name) => member(name)));
  await search("та");
  expect(optionNames()).toEqual(["Анна Талова", "Тамара", "Виталий"]);
  expect(document.querySelector("[data-selected=true]")?.textContent).toBe("Анна Талова");
  await search("");
  expect(optionNames()).toEqual(names);
});

test("the chosen people are handed on in the order in which they were chosen", async () => {
  const onSubmit = vi.fn();
  const { host } = await showMembers(
    ["A", "B", "C", "D", "E", "F", "G"].map((name) => member(name)),
    onSubmit,
  );
  const submit = () =>
    act(async () => {
      const enter = { key: "Enter", ctrlKey: true, bubbles: true, cancelable: true };
      host.querySelector("input")?.dispatchEvent(new KeyboardEvent("keydown", enter));
    });

  await submit();
  expect(onSubmit).not.toHaveBeenCalled();
  await choose("C", "G", "A", "B", "D", "E", "F", "G");
  expect(host.querySelectorAll(".stack")).toHaveLength(4);
  expect(host.textContent).toMatch(/\+2Добавить 6$/);
  await submit();
  expect(onSubmit.mock.calls[0]?.[0].map(({ key }: { key: string }) => key).join("")).toBe("CABDEF");
});

function Field({ multiple, disabled }: { multiple: boolean; disabled?: boolean }) {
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
  const press = (key: string) =>
    act(async () => tick?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
  tick?.focus();
  await press(" ");
  expect(document.activeElement).toBe(tick);
  await press("с");
  expect(document.activeElement).toBe(field);
  expect([field?.selectionStart, field?.selectionEnd]).toEqual([0, 2]);
});
