import { act } from "react";
import { expect, test, vi } from "vitest";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { DetailsTitleSection } from "./DetailsTitleSection";

const called = (name: string) => (
  <SampleThread about={{ name }}>
    <DetailsTitleSection />
  </SampleThread>
);

test("who types a letter and takes it away again leaves the title that a colleague gives the chat meanwhile", async () => {
  provideTestToken();
  const send = vi.fn(async () => Response.json({ data: {} }));
  vi.stubGlobal("fetch", send);
  const { host, show } = await showOnTestPage(called("Пироги"));
  const field = host.querySelector("textarea");
  const type = (text: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set?.call(field, text);
      field?.dispatchEvent(new Event("input", { bubbles: true }));
    });
  field?.focus();
  await type("Пироги!");
  await show(called("Новый год"));
  await type("Пироги");
  await act(async () => field?.blur());
  expect(field?.value).toBe("Новый год");
  expect(send).not.toHaveBeenCalled();

  field?.focus();
  await type("Пироги");
  await act(async () => field?.blur());
  expect(send).toHaveBeenCalledOnce();
});
