import { QueryClientProvider } from "@tanstack/react-query";
import { act, type ComponentProps, type ReactNode, useState } from "react";
import { expect, test, vi } from "vitest";
import { queryClient } from "@/shared/lib/query/queryClient";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ChoosePeople } from "./ChoosePeople";
import { type Choice, findChoices } from "./choices";
import { PersonField } from "./PersonField";

const person = (name: string, more: Partial<Choice> = {}): Choice => ({
  kind: "user",
  id: `id-${name}`,
  name,
  avatarUrl: null,
  ...more,
});

test.each([
  ["", "Виталий, Борис, Анна Талова, Тамара"],
  [" ТА ", "Анна Талова, Тамара, Виталий"],
  ["b.orlov", "Борис"],
  ["id-", ""],
])("%j finds by names and keywords, those whom it begins first: %s", (text, expected) => {
  const people = [
    person("Виталий"),
    person("Борис", { keywords: ["b.orlov"] }),
    person("Анна Талова"),
    person("Тамара"),
  ];
  expect(
    findChoices(people, text)
      .map(({ name }) => name)
      .join(", "),
  ).toBe(expected);
});

async function open(list: ReactNode) {
  const within = (shown: ReactNode) => (
    <QueryClientProvider client={queryClient}>{shown}</QueryClientProvider>
  );
  const { host, show } = await showOnTestPage(within(list));
  return { host, show: (next: ReactNode) => show(within(next)) };
}

/** Rows have the initials of their people too. */
const press = (...names: string[]) =>
  act(async () => {
    for (const name of names) {
      const rows = document.querySelectorAll<HTMLElement>("[role=option], [role=checkbox]");
      [...rows].find((row) => row.ariaLabel === name || row.textContent?.endsWith(name))?.click();
    }
  });

const type = (text: string) =>
  act(async () => {
    const field = document.querySelector("input");
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  });

function Many({ onDone }: { onDone: (people: readonly Choice[]) => void }) {
  const [text, setText] = useState("");
  const [chosen, setChosen] = useState<readonly Choice[]>([]);
  const people = ["A", "B", "C", "D", "E", "F", "G"].map((name) => person(name));
  return (
    <ChoosePeople
      mode="many"
      text={text}
      onText={setText}
      isLoading={false}
      groups={[
        { key: "team", heading: "Команда", items: findChoices(people, text) },
        { key: "none", heading: "Никого", note: "Пусто", items: [] },
      ]}
      chosen={chosen}
      onChosen={setChosen}
      submitText="Добавить"
      onDone={onDone}
    />
  );
}

test("who is ticked stays so while others are looked for, and all come in the order of their ticks", async () => {
  const onDone = vi.fn();
  const { host } = await open(<Many onDone={onDone} />);
  const submit = () =>
    act(async () => {
      const enter = { key: "Enter", ctrlKey: true, bubbles: true, cancelable: true };
      host.querySelector("input")?.dispatchEvent(new KeyboardEvent("keydown", enter));
    });
  expect(host.textContent).not.toContain("Никого");
  await submit();
  expect(onDone).not.toHaveBeenCalled();
  for (const name of ["C", "G", "A", "B", "D", "E", "F", "G"]) await press(name);
  await type("нет такого");
  expect(host.textContent).toMatch(/Не найдено.*\+2Добавить 6$/);
  await submit();
  expect(onDone.mock.calls[0]?.[0].map(({ name }: Choice) => name).join("")).toBe("CABDEF");
});

function Responsible(props: Pick<ComponentProps<typeof PersonField>, "offersNobody" | "loadingText">) {
  const [chosen, setChosen] = useState<Choice | null>(null);
  const people = [person("Анна"), person("Илья", { note: "гость" })];
  return (
    <PersonField
      label="Ответственный"
      placeholder="Никто"
      people={people}
      chosen={chosen}
      onChange={setChosen}
      {...props}
    />
  );
}

test("a field that offers nobody has that first in its list", async () => {
  const { host, show } = await open(<Responsible offersNobody loadingText="Загружаем" />);
  const field = host.querySelector("button");
  const options = () => [...document.querySelectorAll("[role=option]")].map((option) => option.textContent);
  await act(async () => field?.click());
  expect(options()).toEqual([]);
  expect(document.body.textContent).toContain("Загружаем");
  await show(<Responsible offersNobody />);
  expect(options()[0]).toContain("Никто");
  await press("Анна");
  await act(async () => field?.click());
  await press("Никто");
  expect([field?.textContent, options()]).toEqual(["Никто", []]);
});

test("a field for one person closes with a new choice, and stays open when it is taken back", async () => {
  const { host } = await open(<Responsible />);
  const field = host.querySelector("button");
  const seen = () => [field?.textContent, document.querySelectorAll("[role=option]").length];
  await act(async () => field?.click());
  await press("Анна");
  expect(seen()).toEqual(["Анна", 0]);
  await act(async () => field?.click());
  await press("Илья · гость");
  expect(seen()).toEqual(["Илья · гость", 0]);
  await act(async () => field?.click());
  await press("Илья · гость");
  expect(seen()).toEqual(["Никто", 2]);
});

function WriteOrTick({ onWrite }: { onWrite: (choice: Choice) => void }) {
  const [chosen, setChosen] = useState<readonly Choice[]>([]);
  const people = [
    person("Анна"),
    person("Борис", { isBlocked: true }),
    person("Вера", { isBlocked: true, hasChat: true }),
    person("Глеб", { kind: "contact" }),
  ];
  return (
    <>
      <output>{chosen.map(({ name }) => name).join()}</output>
      <ChoosePeople
        mode="writeOrTick"
        text=""
        onText={() => {}}
        isLoading={false}
        groups={[{ key: "all", heading: "Все", items: people }]}
        chosen={chosen}
        onChosen={setChosen}
        onWrite={onWrite}
        searchField={{ placeholder: "Имя" }}
      />
    </>
  );
}

test("a click writes to somebody until one is ticked; then it ticks whom one may take along", async () => {
  const onWrite = vi.fn();
  const { host } = await open(<WriteOrTick onWrite={onWrite} />);
  const rows = () => [...host.querySelectorAll<HTMLButtonElement>("[data-picker-row]")];
  const clickAll = () =>
    act(async () => {
      for (const row of rows()) row.click();
    });
  await clickAll();
  expect(onWrite.mock.calls.flat().map(({ name }) => name)).toEqual(["Анна", "Вера", "Глеб"]);

  onWrite.mockClear();
  await press("Отметить Анна");
  expect(rows().map(({ disabled }) => disabled)).toEqual([false, true, true]);
  expect(host.querySelector("output")?.textContent).toBe("Анна");
  await clickAll();
  expect(host.querySelector("output")?.textContent).toBe("");
  expect(onWrite).not.toHaveBeenCalled();
});
