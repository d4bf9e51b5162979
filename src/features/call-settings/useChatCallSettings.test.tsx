import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useChatCallSettings } from "./useChatCallSettings";

let shown: ReturnType<typeof useChatCallSettings>;
function Settings() {
  shown = useChatCallSettings("default", "9");
  return null;
}

test("calls are written down as soon as one asks for it, and not when the service refuses", async () => {
  const sent: unknown[] = [];
  let refuse = () => {};
  vi.stubGlobal("fetch", async (_url: string, { method = "GET", body }: RequestInit = {}) => {
    if (method === "GET") return Response.json({ data: { id: 9, is_call_transcription: false } });
    sent.push(JSON.parse(String(body)));
    await new Promise<void>((resolve) => {
      refuse = resolve;
    });
    return Response.json({ error_code: "SUBSCRIPTION_OPTION_REQUIRED" }, { status: 403 });
  });
  const toast = vi.spyOn(appToast, "error").mockReturnValue();
  provideTestToken();
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Settings />
    </QueryClientProvider>,
  );
  await act(() => vi.waitFor(() => expect(shown.value?.isTranscription).toBe(false)));

  await act(async () => shown.change({ isTranscription: true }));
  await act(() => vi.waitFor(() => expect(sent).toEqual([{ is_call_transcription: true }])));
  // The request may leave before the screen is drawn.
  await act(() =>
    vi.waitFor(() => expect(shown).toMatchObject({ value: { isTranscription: true }, isPending: true })),
  );
  await act(async () => refuse());
  await act(() => vi.waitFor(() => expect(shown.value?.isTranscription).toBe(false)));
  expect(toast.mock.calls.flat()).toEqual(["Расшифровка не входит в подписку"]);
});
