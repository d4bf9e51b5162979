// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { registerCallHotkeys, subscribeCallHotkey } from "./callHotkeys";
import type { DesktopApi } from "./contract";

afterEach(() => {
  delete window.qloDesktop;
});

const none = { mic: null, audio: null };

test.each([
  [
    { mic: "registered", audio: "disabled" },
    { mic: "registered", audio: "disabled" },
  ],
  [{ mic: "registered", audio: "busy" }, null],
  [null, null],
  [new Error("нет окна"), null],
])("the host's answer %o about the chords is read as %o", async (answer, read) => {
  const setCallHotkeys = async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  };
  window.qloDesktop = { isDesktop: true, setCallHotkeys: setCallHotkeys as DesktopApi["setCallHotkeys"] };
  expect(await registerCallHotkeys(none)).toEqual(read);
});

test("the call hears only chords it knows, and none in a browser", async () => {
  expect(await registerCallHotkeys(none)).toBeNull();
  subscribeCallHotkey(() => {})();
  const press = vi.fn();
  const onCallHotkey = (handler: (action: string) => void) => {
    for (const action of ["mic", "eject", "audio"]) handler(action);
    return () => {};
  };
  window.qloDesktop = { isDesktop: true, onCallHotkey };
  subscribeCallHotkey(press);
  expect(press.mock.calls).toEqual([["mic"], ["audio"]]);
});
