import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import type { MessageCard } from "@/entities/messages/cards";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { OutsideMessage } from "./OutsideMessage";
import { splitCards } from "./splitCards";

const CARD = '{"v":1,"blocks":[{"t":"text","text":"Заказ"}]}';
const fence = (tag: string, content: string) => `\`\`\`${tag}\n${content}\n\`\`\``;

test.each([
  ["до\n```qlo-card\n", "\n```  \nпосле", ["до", "card", "после"]],
  ["``` qlo-card\n", "", ["card"]],
  ["```qlo-card\n", `\n\`\`\`\n${fence("qlo-card", CARD)}`, ["card", "card"]],
  ["до\n```qlo-action\n", "\n```\nпосле", ["до\nпосле"]],
  ["```json\n", "\n```", [fence("json", CARD)]],
  ["```qlo-card\n{", "\n```", [fence("", `{${CARD}`)]],
])("%jcard%j is shown in its parts", (before, after, shown) => {
  const parts = splitCards(before + CARD + after);
  expect(parts.map((part: string | MessageCard) => (typeof part === "string" ? part : "card"))).toEqual(
    shown,
  );
});

const HELD = "https://pictures.example/map.png";

async function show(pressButton: () => Promise<string | null>) {
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      observe() {}
      disconnect() {}
    },
  );
  const message = sampleMessage({
    id: "m",
    text: "Везти?",
    attachments: [{ id: "map", type: "media", name: "Карта", extension: "png", url: HELD }],
    outside: {
      format: "TEXT",
      mail: null,
      platformMessageId: null,
      buttons: [
        { id: "yes", label: "Да", style: "primary" },
        { id: "no", label: "Нет", style: null },
      ],
    },
  });
  const thread = { id: "1", teamId: "default" };
  const files = { teamId: "default", threadId: "1", messageId: "m", authorName: "Анна" };
  const { host } = await showOnTestPage(
    <MemoryRouter>
      <SampleThread act={{ pressButton }}>
        <OutsideMessage message={message} thread={thread} files={files} drawText={(text) => text} />
      </SampleThread>
    </MemoryRouter>,
  );
  const button = (label: string) =>
    [...host.querySelectorAll("button")].find(({ textContent }) => textContent?.includes(label));
  return { host, button, press: (label: string) => act(async () => button(label)?.click()) };
}

test("one button is pressed at a time, and a refusal says why", async () => {
  let refuse = (_reason: string) => {};
  const pressed = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        refuse = resolve;
      }),
  );
  const { host, button, press } = await show(pressed);
  await press("Да");
  await press("Нет");
  expect(pressed.mock.calls).toEqual([["yes", "m"]]);
  await act(async () => refuse("Кнопка больше не действует"));
  expect(host.querySelector("[role=alert]")?.textContent).toBe("Кнопка больше не действует");
  expect(button("Нет")?.disabled).toBe(false);
});

test("a picture of another host isn't loaded before a click", async () => {
  const { host, press } = await show(async () => null);
  expect(host.innerHTML).not.toContain(HELD);
  await press("Показать");
  expect(host.querySelector("img")?.src).toBe(HELD);
});
