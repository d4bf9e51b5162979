import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { presentRing } from "@/entities/call-invites/ringStore";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { IncomingCalls } from "./IncomingCalls";

test("whoever lets a group's invitation pass still sees who calls him", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  vi.stubGlobal("fetch", () => new Promise(() => {}));
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <IncomingCalls teamId={null} />
    </QueryClientProvider>,
  );
  const call = (callId: string, title: string): CallInvite => ({
    callId,
    title,
    inviteId: callId,
    teamId: "1",
    threadId: callId,
    streamId: null,
    contour: "chat",
    initiatorName: "Кира",
    initiatorAvatarUrl: null,
    initiatorIsBot: false,
    expiresAtMs: Date.now() + 45_000,
  });
  const heading = () => host.querySelector("[role=alert]")?.lastElementChild?.textContent;

  await act(async () => presentRing(call("1", "Кира")));
  await act(async () => presentRing(call("2", "Команда")));
  expect(heading()).toBe("Команда");
  await act(() => vi.advanceTimersByTimeAsync(15_000));
  expect(heading()).toBe("Кира");
});
