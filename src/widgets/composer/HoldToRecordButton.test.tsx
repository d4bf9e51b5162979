import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { beforeEach, expect, test, vi } from "vitest";
import { useThreadMediaPlayerStore } from "@/features/playback/mediaPlayerStore";
import { BackClosesLayers } from "@/shared/lib/routes/useCloseOnBack";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import HoldToRecordButton from "./HoldToRecordButton";

const RECORD = "[data-testid=composer-record-button]";
const ignore = () => {};
const keep = vi.fn();
/** The recording never arrives. */
const send = vi.fn(() => new Promise<never>(() => {}));
const capture = vi.hoisted(() => vi.fn());
vi.mock("./mediaNoteCapture", () => ({ recordingMime: () => "audio/webm", captureMediaNote: capture }));
const captured = { stream: null, stop: async () => new File(["1"], "voice-1-1.webm"), cancel: ignore };
beforeEach(() => void capture.mockReset().mockResolvedValue(captured));

async function openChat({ isInMenu = false } = {}) {
  const element = (
    <>
      <BackClosesLayers />
      <HoldToRecordButton
        isInMenu={isInMenu}
        onSend={send}
        onLeave={keep}
        onRecordingChange={ignore}
        onEnd={ignore}
      />
    </>
  );
  const router = createMemoryRouter([{ path: "*", element }], { initialEntries: ["/", "/chat"] });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  const press = (button: string) => act(async () => host.querySelector<HTMLElement>(button)?.click());
  // In the menu the words stand before the button.
  const button = host.querySelector<HTMLElement>(isInMenu ? "span" : RECORD);
  Object.assign(button ?? {}, { setPointerCapture: ignore });
  const point = (type: string) =>
    act(async () => button?.dispatchEvent(new MouseEvent(type, { bubbles: true })));
  return { host, router, press, point, record: () => press(RECORD) };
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
  const { press, point, record } = await openChat();
  const [play, pause] = [vi.fn(), vi.fn()];
  const { attachController, reportPlaying } = useThreadMediaPlayerStore.getState();
  attachController({ play, pause, seek: ignore, setRate: ignore });
  reportPlaying(true);
  await record();
  expect(pause).toHaveBeenCalledOnce();
  await press("[aria-label='Отменить запись']");
  expect(play).not.toHaveBeenCalled();

  await point("pointerdown");
  await point("pointerup");
  expect(play).toHaveBeenCalledOnce();
});

test.each([
  ["pointerup", "sends", send],
  ["pointercancel", "keeps", keep],
])("after a long press %s %s what was said", async (end, _, expected) => {
  const { point } = await openChat();
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  for (const outcome of [send, keep]) outcome.mockClear();
  await point("pointerdown");
  now.mockReturnValue(5000);
  await point(end);
  expect([send, keep].filter(({ mock }) => mock.calls.length > 0)).toEqual([expected]);
  now.mockRestore();
});

// The last one: for half a second no press reaches that place.
test("whoever taps the words again while the microphone starts is recorded all the same", async () => {
  send.mockClear();
  const { host, press, point } = await openChat({ isInMenu: true });
  let start = ignore;
  capture.mockImplementation(() => new Promise((resolve) => (start = () => resolve(captured))));
  for (const _ of "12") {
    await point("pointerdown");
    await point("pointerup");
  }
  await act(async () => start());
  // Nor does one more tap send it.
  await press("[aria-label='Отправить запись']");
  expect(send).not.toHaveBeenCalled();
  expect(host.querySelector("[aria-label='Запись голосового']")).not.toBeNull();
  // Some browsers ask the user each time.
  expect(capture).toHaveBeenCalledOnce();
});
