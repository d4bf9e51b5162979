import { act, useState } from "react";
import { expect, test } from "vitest";
import { createTextValidator } from "@/shared/lib/text/validators";
import { showOnTestPage } from "./showOnTestPage";
import { ValidatedTextField } from "./ValidatedTextField";

const validate = createTextValidator({ requiredMessage: "Введите имя" });
const reported: [string, boolean][] = [];

function NameForm({ error }: { error?: string }) {
  const [name, setName] = useState("");
  return (
    <ValidatedTextField
      value={name}
      error={error}
      validate={validate}
      onValueChange={(text, isValid) => {
        reported.push([text, isValid]);
        setName(text);
      }}
    />
  );
}

test("an empty field complains only once it was edited, and a refusal from outside comes first", async () => {
  const { host, show } = await showOnTestPage(<NameForm />);
  const input = host.querySelector("input");
  const type = (text: string) =>
    act(async () => {
      // React overrides `value` on the element, and would not notice the change.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(input, text);
      input?.dispatchEvent(new Event("input", { bubbles: true }));
    });
  const shown = () => [host.textContent, input?.getAttribute("aria-invalid")];

  expect(shown()).toEqual(["", null]);
  await show(<NameForm error="Имя занято" />);
  expect(shown()).toEqual(["Имя занято", "true"]);
  await show(<NameForm />);

  await type("Вера");
  expect(shown()).toEqual(["", null]);
  await type("");
  expect(shown()).toEqual(["Введите имя", "true"]);
  expect(reported).toEqual([
    ["Вера", true],
    ["", false],
  ]);
});

test("a text that was there before and can't stay says why", async () => {
  const { host } = await showOnTestPage(
    <ValidatedTextField
      value="Прилавок"
      validate={createTextValidator({ maxLengthMessage: "Короче", maxLength: 3 })}
    />,
  );
  expect(host.textContent).toBe("Короче");
});
