import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import type { ThreadMessage } from "@/entities/messages/records";
import { SAMPLE_VIEWER_ID, sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import NewsAloud from "./NewsAloud";
import type { MessageRendererProps } from "./rendererProps";

test("what others write is told in its order, and neither what was there nor what waits to be sent", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const shared = {
    currentUserId: SAMPLE_VIEWER_ID,
    around: { findObjection: ({ authorId }: ThreadMessage) => (authorId === "4" ? "blocked" : null) },
  } as unknown as MessageRendererProps;
  const draw = (messages: ThreadMessage[], isCurrent = true) => (
    <NewsAloud messages={messages} shared={shared} isCurrent={isCurrent} isFollowed />
  );
  const [older, kept, missed] = [sampleMessage(), sampleMessage(), sampleMessage()];
  const { host, show } = await showOnTestPage(draw([kept], false));
  await show(draw([kept, missed]));
  await show(draw([older, kept, missed]));
  expect(host.textContent).toBe("");

  const failed = sampleMessage({ authorId: SAMPLE_VIEWER_ID, status: "failed" });
  const blocked = sampleMessage({ authorId: "4" });
  const news = ["Раз", "Два", "Три"].map((text) => sampleMessage({ text, authorId: "3" }));
  const before = [older, kept, missed, blocked];
  await show(draw([...before, ...news.slice(0, 1), failed]));
  expect(host.textContent).toBe("Ольга Ким: Раз");
  await show(draw([...before, ...news.slice(0, 2), failed]));
  await show(draw([...before, ...news, failed]));
  expect(host.textContent).toBe("Ольга Ким: Раз");
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(host.textContent).toBe("Ольга Ким: Два. Ольга Ким: Три");
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(host.textContent).toBe("");
});
