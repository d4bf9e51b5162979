/*
 * Checks when the title field saves and when it holds back, with fetch stubbed and the thread's
 * name changed from outside by rendering again. Both tests work through real focus, input and blur
 * events, as leaving the field is what triggers the save.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { DetailsTitleSection } from "./DetailsTitleSection";

/**
 * Rendering this again with another name plays the part of a colleague's rename; the section stays
 * mounted and keeps its draft.
 */
const called = (name: string) => (
  <SampleThread about={{ name }}>
    <DetailsTitleSection />
  </SampleThread>
);

/**
 * React remembers the last value set through the element's own property and ignores an input event
 * that brings no change. Calling the prototype's setter goes past that memory, so onChange runs.
 */
const writeInto = (field: HTMLTextAreaElement | null, text: string) =>
  act(async () => {
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set?.call(field, text);
    field?.dispatchEvent(new Event("input", { bubbles: true }));
  });

test("who types a letter and takes it away again leaves the title that a colleague gives the chat meanwhile", async () => {
  provideTestToken();
  const send = vi.fn(async () => Response.json({ data: {} }));
  vi.stubGlobal("fetch", send);
  const { host, show } = await showOnTestPage(called("Пироги"));
  const field = host.querySelector("textarea");
  const type = (text: string) => writeInto(field, text);
  field?.focus();
  await type("Пироги!");
  await show(called("Новый год"));
  await type("Пироги");
  await act(async () => field?.blur());
  expect(field?.value).toBe("Новый год");
  expect(send).not.toHaveBeenCalled();

  // Now typing starts upon "Новый год", so the same "Пироги" is a real change and is sent.
  field?.focus();
  await type("Пироги");
  await act(async () => field?.blur());
  expect(send).toHaveBeenCalledOnce();
});

test("a title that was refused stays in its field to be saved again; without the field a toast says why", async () => {
  provideTestToken();
  // A function, since the body of a Response can be read only once and each call needs a fresh
  // one.
  const refusal = () => Response.json({ error: "Занято" }, { status: 400 });
  const send = vi.fn(async () => refusal());
  vi.stubGlobal("fetch", send);
  const tell = vi.spyOn(appToast, "error").mockReturnValue(undefined);
  const { host, show } = await showOnTestPage(called("Пироги"));
  const field = host.querySelector("textarea");
  const leave = () => act(async () => field?.blur());
  field?.focus();
  await writeInto(field, "Торты");
  await leave();
  await drawUntil(() => expect(host.querySelector("[role=alert]")?.textContent).toMatch("Не сохранилось"));
  expect(field?.value).toBe("Торты");

  let answer = () => {};
  send.mockImplementation(
    () =>
      new Promise((next) => {
        // Holds the second answer back until the field is gone; it is assigned only when fetch is
        // called, hence the wait for two calls before unmounting.
        answer = () => next(refusal());
      }),
  );
  // Nothing is typed here: the refused "Торты" is still the draft and differs from "Пироги", so
  // leaving the field sends it again.
  field?.focus();
  await leave();
  await drawUntil(() => expect(send).toHaveBeenCalledTimes(2));
  await show(null);
  expect(tell).not.toHaveBeenCalled();
  answer();
  await drawUntil(() => expect(tell).toHaveBeenCalledWith(expect.stringMatching("Название не сохранилось")));
});
