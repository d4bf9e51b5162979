import { act } from "react";
import { expect, test, vi } from "vitest";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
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
