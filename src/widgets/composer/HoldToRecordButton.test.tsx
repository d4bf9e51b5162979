import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, test, vi } from "vitest";
import { useThreadMediaPlayerStore } from "@/features/playback/mediaPlayerStore";
import { BackClosesLayers } from "@/shared/lib/routes/useCloseOnBack";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import HoldToRecordButton from "./HoldToRecordButton";

const ignore = () => {};
const keep = vi.fn();
vi.mock("./mediaNoteCapture", () => ({
  recordingMime: () => "audio/webm",
  captureMediaNote: async () => ({
    stream: null,
    stop: async () => new File(["1"], "voice-1-1.webm"),
    cancel: ignore,
  }),
}));

async function openChat() {
  const element = (
    <>
      <BackClosesLayers />
      <HoldToRecordButton
        // The recording never arrives.
        onSend={() => new Promise(() => {})}
        onLeave={keep}
        onRecordingChange={ignore}
        onEnd={ignore}
      />
    </>
  );
  const router = createMemoryRouter([{ path: "*", element }], { initialEntries: ["/", "/chat"] });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  const press = (button: string) => act(async () => host.querySelector<HTMLElement>(button)?.click());
  return { host, router, press, record: () => press("[data-testid=composer-record-button]") };
}

test("Escape and Back end a recording before they leave the chat, and keep what was said", async () => {
  const { host, router, record } = await openChat();
  const pressEscape = () => {
    const event = new KeyboardEvent("keydown", { code: "Escape", bubbles: true, cancelable: true });
    return act(async () => host.dispatchEvent(event));
  };

  await record();
  expect(await pressEscape()).toBe(false);
  expect(keep).toHaveBeenCalledTimes(1);
  expect(await pressEscape()).toBe(true);

  await record();
  await act(() => router.navigate(-1));
  expect(keep).toHaveBeenCalledTimes(2);
  expect(router.state.location.pathname).toBe("/chat");
  await act(() => router.navigate(-1));
  expect(router.state.location.pathname).toBe("/");
});

test("the next recording can begin while the last one is still on its way", async () => {
  const { host, press, record } = await openChat();
  const isRecording = () => host.querySelector("[aria-label='Запись голосового']") !== null;
  await record();
  await press("[aria-label='Отправить запись']");
  expect(isRecording()).toBe(false);
  await record();
  expect(isRecording()).toBe(true);
});

test("what one listens to falls silent for a recording, and goes on after a tap", async () => {
  const { host, press, record } = await openChat();
  const [play, pause] = [vi.fn(), vi.fn()];
  const { attachController, reportPlaying } = useThreadMediaPlayerStore.getState();
  attachController({ play, pause, seek: ignore, setRate: ignore });
  reportPlaying(true);
  await record();
  expect(pause).toHaveBeenCalledOnce();
  await press("[aria-label='Отменить запись']");
  expect(play).not.toHaveBeenCalled();

  const button = host.querySelector<HTMLElement>("[data-testid=composer-record-button]");
  Object.assign(button ?? {}, { setPointerCapture: ignore });
  for (const type of ["pointerdown", "pointerup"]) {
    await act(async () => button?.dispatchEvent(new MouseEvent(type, { bubbles: true })));
  }
  expect(play).toHaveBeenCalledOnce();
});
