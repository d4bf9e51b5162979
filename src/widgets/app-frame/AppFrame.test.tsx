/*
 * Draws AppFrame with one token, then again with another token or load key, and looks whether the
 * iframe is still the same element and which token its address holds. This tells a kept app from
 * one that was loaded anew.
 */
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, test } from "vitest";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { AppFrame } from "./AppFrame";

async function openApp(hasCookie: boolean) {
  const draw = (token: string, loadKey = "1") => (
    <MemoryRouter>
      <button type="button">beside</button>
      <AppFrame
        src={`https://app.example/?token=${token}`}
        loadKey={loadKey}
        hasCookie={hasCookie}
        title="App"
        teamId="t"
      />
    </MemoryRouter>
  );
  const { host, show } = await showOnTestPage(draw("a"));
  // Looked up on each call, since a reload puts another element in its place.
  const frame = () => host.querySelector("iframe") as HTMLIFrameElement;
  return {
    host,
    frame,
    show: (...change: Parameters<typeof draw>) => show(draw(...change)),
  };
}

test("an app that finds its new token in a cookie isn't loaded anew for it", async () => {
  const { frame, show } = await openApp(true);
  const before = frame();
  await show("b");
  expect(frame()).toBe(before);
  expect(frame().src).toContain("token=a");
  await show("b", "2");
  expect(frame()).not.toBe(before);
  expect(frame().src).toContain("token=b");
});

test("without a cookie it is, but not while somebody works in it", async () => {
  const { frame, host, show } = await openApp(false);
  frame().tabIndex = 0;
  // Focus inside the frame holds the new address back.
  frame().focus();
  await show("b");
  expect(frame().src).toContain("token=a");
  host.querySelector("button")?.focus();
  // The button's focus event doesn't bubble up to the window, where the frame listens, so one is
  // sent by hand.
  act(() => void window.dispatchEvent(new Event("focus")));
  await drawUntil(() => expect(frame().src).toContain("token=b"));
});
