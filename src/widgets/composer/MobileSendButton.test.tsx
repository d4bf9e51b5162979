import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { MobileSendButton } from "./MobileSendButton";

function Row({ onSend }: { onSend: () => void }) {
  const [isOpen, onOpenChange] = useState(false);
  return (
    <MobileSendButton
      onSend={onSend}
      isOpen={isOpen}
      onOpenChange={onOpenChange}
      disabled={false}
      actions={<i>Канал</i>}
    />
  );
}

test("a long press on the send button opens its menu and sends nothing; a moving finger doesn't press", async () => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const onSend = vi.fn();
  const page = document.createElement("div");
  document.body.append(page);
  const root = createRoot(page);
  await act(async () => root.render(<Row onSend={onSend} />));
  const button = page.querySelector("button");
  const point = (type: string, clientX: number) =>
    act(async () => {
      const event = new MouseEvent(type, { bubbles: true, clientX });
      button?.dispatchEvent(Object.assign(event, { pointerType: "touch" }));
    });
  const tap = async (movesBy: number) => {
    await point("pointerdown", 0);
    await point("pointermove", movesBy);
    await act(async () => vi.advanceTimersByTime(380));
    await point("pointerup", movesBy);
    await act(async () => button?.click());
  };

  await tap(9);
  expect([page.textContent, onSend.mock.calls.length]).toEqual(["", 1]);
  // Right after a message a press may be the second half of a double tap.
  vi.advanceTimersByTime(500);
  await tap(8);
  expect([page.textContent, onSend.mock.calls.length]).toEqual(["Канал", 1]);
  await act(async () => root.unmount());
  page.remove();
  vi.useRealTimers();
});
