import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, test, vi } from "vitest";
import { BackClosesLayers } from "@/shared/lib/routes/useCloseOnBack";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import HoldToRecordButton from "./HoldToRecordButton";

const cancel = vi.hoisted(() => vi.fn());
vi.mock("./mediaNoteCapture", () => ({
  recordingMime: () => "audio/webm",
  captureMediaNote: async () => ({ stream: null, stop: async () => null, cancel }),
}));

const ignore = () => {};

test("Escape and Back end a recording before they leave the chat", async () => {
  const element = (
    <>
      <BackClosesLayers />
      <HoldToRecordButton
        onSend={async () => {}}
        onLeave={ignore}
        onRecordingChange={ignore}
        onEnd={ignore}
      />
    </>
  );
  const router = createMemoryRouter([{ path: "*", element }], { initialEntries: ["/", "/chat"] });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  const record = () =>
    act(async () => host.querySelector<HTMLElement>("[data-testid=composer-record-button]")?.click());
  const pressEscape = () => {
    const event = new KeyboardEvent("keydown", { code: "Escape", bubbles: true, cancelable: true });
    return act(async () => host.dispatchEvent(event));
  };

  await record();
  expect(await pressEscape()).toBe(false);
  expect(cancel).toHaveBeenCalledTimes(1);
  expect(await pressEscape()).toBe(true);

  await record();
  await act(() => router.navigate(-1));
  expect(cancel).toHaveBeenCalledTimes(2);
  expect(router.state.location.pathname).toBe("/chat");
  await act(() => router.navigate(-1));
  expect(router.state.location.pathname).toBe("/");
});
