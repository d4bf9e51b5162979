import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import DocumentLink from "./DocumentLink";

const { control, place, signIn } = serveTests();

afterEach(() => void vi.useRealTimers());

test("only when the documents of a chat are loaded can a link lead to none", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  await signIn();
  const { id, stream_id } = place("gallery");
  await control("POST", "/rules", { method: "GET", path: "/client-api/**/documents", status: 500, times: 1 });
  const { host } = await showOnTestPage(
    <SampleThread about={{ id, streamId: stream_id }}>
      <DocumentLink citation={{ docId: "1" }} preview="План" className="" onOpen={() => {}}>
        План
      </DocumentLink>
    </SampleThread>,
  );
  const state = () => host.querySelector("[data-citation-state]")?.getAttribute("data-citation-state");
  await act(() => vi.waitFor(() => expect(state()).toBe("no-anchor")));
  expect(host.querySelector("button")?.textContent).toBe("План");

  await act(() => vi.advanceTimersByTimeAsync(30_000));
  await act(() => vi.waitFor(() => expect(host.textContent).toBe("ПланДокумент недоступен")));
});
