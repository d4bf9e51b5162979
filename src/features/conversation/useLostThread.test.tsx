import { expect, test, vi } from "vitest";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { normalizeThreadDetails } from "@/entities/threads/records";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { ApiError } from "@/shared/lib/http/ApiError";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useLostDraftOffer } from "./useLostThread";

function Page() {
  useLostDraftOffer();
  return null;
}

test("the draft of a chat that was taken away is offered once, however often the service refuses the chat", async () => {
  useThreadDraftsStore.getState().setDraft("default", "5", "Недописанное");
  const offer = vi.spyOn(appToast, "withAction").mockReturnValue(1);
  const draw = (about: { details: ReturnType<typeof normalizeThreadDetails>; error: unknown }) => (
    <SampleThread about={{ id: "5", ...about }}>
      <Page />
    </SampleThread>
  );
  const there = draw({ details: normalizeThreadDetails({ title: "Ремонт" }, "5"), error: null });
  const refused = draw({ details: null, error: new ApiError({ status: 404, url: "" }) });
  const askedAgain = draw({ details: null, error: null });
  const { show } = await showOnTestPage(there);
  for (const page of [refused, askedAgain, refused]) await show(page);
  expect(offer).toHaveBeenCalledOnce();
  for (const page of [there, refused]) await show(page);
  expect(offer).toHaveBeenCalledTimes(2);
});
