import { act } from "react";
import { expect, test, vi } from "vitest";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ChatTitle } from "./ChatTitle";

const called = (name: string) => (
  <SampleThread about={{ id: "9", resource: "chat", name, customTitle: name }}>
    <ChatTitle canEdit subtitle="" />
  </SampleThread>
);

test("who only looks into the field leaves the name that somebody else gives the group meanwhile", async () => {
  provideTestToken();
  const send = vi.fn(async () => Response.json({ data: {} }));
  vi.stubGlobal("fetch", send);
  const { host, show } = await showOnTestPage(called("Пироги"));
  await act(async () => host.querySelector("button")?.click());
  host.querySelector("input")?.focus();
  await show(called("Новый год"));
  await act(async () => host.querySelector("input")?.blur());
  expect(host.textContent).toBe("Новый год");
  expect(send).not.toHaveBeenCalled();
});

test("a group's name that was refused stands in its field again, and takes the focus from nobody", async () => {
  provideTestToken();
  vi.stubGlobal("fetch", async () => Response.json({ error: "Занято" }, { status: 400 }));
  const { host } = await showOnTestPage(
    <>
      {called("Пироги")}
      <textarea />
    </>,
  );
  await act(async () => host.querySelector("button")?.click());
  const field = host.querySelector("input");
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, "Торты");
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await act(async () => host.querySelector("textarea")?.focus());
  await drawUntil(() => expect(host.querySelector("input")?.value).toBe("Торты"));
  expect(document.activeElement).toBe(host.querySelector("textarea"));
});
