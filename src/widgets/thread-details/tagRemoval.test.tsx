import { QueryClient } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { threadDetailsCache } from "@/entities/threads/cache";
import { normalizeThreadDetails } from "@/entities/threads/records";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useTagAndLinkRemoval } from "./useTagAndLinkRemoval";

const THREAD = { teamId: "default", threadId: "9" };
const tags = ["срочно", "касса"].map((tag, index) => ({ id: `t${index}`, tag }));
const details = normalizeThreadDetails({ tags }, "9");

let remove: ReturnType<typeof useTagAndLinkRemoval>["removeTag"];
function Remover() {
  remove = useTagAndLinkRemoval(true, true).removeTag;
  return null;
}

test.each([
  ["is gone at once", 204, null, ["касса"], []],
  ["that somebody else has taken off already stays off", 404, "TAG_NOT_FOUND", ["касса"], []],
  ["is back when the service refuses", 403, "ACCESS_DENIED", ["срочно", "касса"], ["Не удалось снять тег"]],
])("a tag %s", async (_, status, error_code, left, told) => {
  const answer = () =>
    error_code ? Response.json({ error_code }, { status }) : new Response(null, { status });
  vi.stubGlobal("fetch", async () => answer());
  const toast = vi.spyOn(appToast, "error").mockReturnValue();
  provideTestToken();
  const client = new QueryClient();
  client.setQueryData(threadDetailsCache.keys.details(THREAD), details);
  const shown = () => threadDetailsCache.readDetails(client, THREAD)?.tags.map(({ tag }) => tag);

  await showOnTestPage(
    <SampleThread client={client} about={{ details }}>
      <Remover />
    </SampleThread>,
  );
  await act(async () => {
    const removal = remove?.("срочно");
    expect(shown()).toEqual(["касса"]);
    await removal;
  });
  expect(shown()).toEqual(left);
  expect(toast.mock.calls.flat()).toEqual(told);
  // What was put back may be older than what others have changed meanwhile.
  const isAskedAnew = () => client.getQueryState(threadDetailsCache.keys.details(THREAD))?.isInvalidated;
  await vi.waitFor(() => expect(isAskedAnew()).toBe(error_code !== null));
});
