import { beforeEach, expect, test, vi } from "vitest";
import { offerLostDraft, partWithBridge, partWithChat } from "@/entities/drafts/offerDraft";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { normalizeThreadDetails } from "@/entities/threads/records";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { ApiError } from "@/shared/lib/http/ApiError";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useLostDraftOffer } from "./useLostThread";

function Page() {
  useLostDraftOffer();
  return null;
}

const draw = (about: { details: ReturnType<typeof normalizeThreadDetails>; error: unknown }) => (
  <SampleThread about={{ id: "5", ...about }}>
    <Page />
  </SampleThread>
);
const there = draw({ details: normalizeThreadDetails({ title: "Ремонт" }, "5"), error: null });
const refused = draw({ details: null, error: new ApiError({ status: 404, url: "" }) });
const askedAgain = draw({ details: null, error: null });

const offer = vi.fn<typeof appToast.withAction>();
beforeEach(() => {
  vi.spyOn(appToast, "withAction").mockImplementation(offer.mockClear());
  useThreadDraftsStore.getState().setDraft("default", "5", "Недописанное");
});

test("the draft of a chat that was taken away is offered once, however often the service refuses the chat", async () => {
  const { show } = await showOnTestPage(there);
  for (const page of [refused, askedAgain, refused]) await show(page);
  expect(offer).toHaveBeenCalledOnce();
  for (const page of [there, refused]) await show(page);
  expect(offer).toHaveBeenCalledTimes(2);
});

test("who leaves a chat himself is offered his draft, and reads of a loss only when it was taken from him after all", async () => {
  const { show } = await showOnTestPage(there);
  const failed = partWithChat("default", "5", () => Promise.reject(new Error("No answer")));
  await expect(failed).rejects.toThrow();
  await show(refused);
  await show(there);
  await partWithChat("default", "5", () => show(refused));
  expect(offer.mock.calls.map(([, text]) => text)).toEqual([
    "Чат недоступен. Черновик сохранён",
    "Черновик сохранён",
  ]);
});

test("who leaves a bridge himself reads of no loss either, however early its dialogs are refused", async () => {
  const dialog = outsideDialogKey("b", "anna");
  useThreadDraftsStore.getState().setDraft("default", dialog, "Недописанное");
  await partWithBridge("default", "b", async () => offerLostDraft("default", dialog));
  expect(offer.mock.calls.map(([, text]) => text)).toEqual(["Черновик сохранён"]);
});

test("who loses a dialog with somebody outside, and its thread before that, is offered his words in one notice", () => {
  for (const name of ["6", outsideDialogKey("c", "anna")]) {
    useThreadDraftsStore.getState().setDraft("default", name, "Недописанное");
    offerLostDraft("default", name);
  }
  const [notice, ...others] = offer.mock.calls.map(([, , { id }]) => id);
  expect(others).toEqual([notice]);
});
