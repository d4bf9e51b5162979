import { expect, test, vi } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { type HotkeyId, matchesHotkey } from "./hotkeys";
import { isTypingTarget, writesSign } from "./isTypingTarget";
import { useAppHotkey } from "./useHotkey";

const press = (code: string, keys: KeyboardEventInit = {}) =>
  new KeyboardEvent("keydown", { code, bubbles: true, cancelable: true, ...keys });

test.each([
  ["composer.bold", "mac", press("KeyB", { metaKey: true }), true],
  ["composer.bold", "mac", press("KeyB", { ctrlKey: true }), false],
  ["composer.bold", "other", press("KeyB", { ctrlKey: true }), true],
  ["composer.bold", "other", press("KeyB", { ctrlKey: true, shiftKey: true }), false],
  ["composer.codeBlock", "other", press("KeyE", { ctrlKey: true, shiftKey: true }), true],
  ["sidebar.next", "mac", press("ArrowDown", { altKey: true }), true],
] as const)("%s on %s", (id, platform, event, expected) => {
  expect(matchesHotkey(event, id, platform)).toBe(expected);
});

test.each([
  ["\\", { key: "«", altKey: true }, "mac", true],
  ["an accent", { key: "Dead", altKey: true }, "mac", true],
  ["an arrow", { key: "ArrowUp", altKey: true }, "mac", false],
  ["\\", { key: "\\", altKey: true }, "other", false],
] as const)("with Option or Alt %s writes a sign: %j on %s, %s", (_, press, platform, expected) => {
  expect(writesSign(press, platform)).toBe(expected);
});

function Shortcut({ id, onTrigger }: { id: HotkeyId; onTrigger: () => void }) {
  useAppHotkey(id, onTrigger);
  return (
    <>
      <textarea data-thread-composer="" />
      <input />
    </>
  );
}

test("a shortcut works everywhere but in text fields, and calls the newest handler", async () => {
  const [older, newer] = [vi.fn(), vi.fn()];
  const { host, show } = await showOnTestPage(<Shortcut id="sidebar.next" onTrigger={older} />);
  await show(<Shortcut id="sidebar.next" onTrigger={newer} />);
  const [composer, input] = [host.querySelector("textarea"), host.querySelector("input")];

  const typed = press("ArrowDown", { altKey: true });
  input?.dispatchEvent(typed);
  composer?.dispatchEvent(press("ArrowDown", { altKey: true }));
  expect(newer).not.toHaveBeenCalled();
  expect(typed.defaultPrevented).toBe(false);

  const used = press("ArrowDown", { altKey: true });
  host.dispatchEvent(used);
  expect(newer).toHaveBeenCalledOnce();
  expect(older).not.toHaveBeenCalled();
  expect(used.defaultPrevented).toBe(true);

  expect([input, composer, host].map(isTypingTarget)).toEqual([true, false, false]);
});
