// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { probePlatform } from "./platformProbe";
import { createSizeMeasurer } from "./sizeMeasurer";

const MAC =
  "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.0 Safari/605.1.15";

test.each([
  ["an iPhone", "Mozilla/5.0 (iPhone; CPU iPhone OS 17_0) AppleWebKit/605.1.15 Safari/604.1", 5, true],
  ["an iPad, which calls itself a Macintosh", MAC, 5, true],
  ["a Macintosh", MAC, 0, false],
  ["Chromium", `${MAC} Chrome/140.0.0.0`, 5, false],
])("iOS WebKit: %s", (_, userAgent, maxTouchPoints, answer) => {
  expect(probePlatform({ navigator: { userAgent, maxTouchPoints } }).isIOSWebKit()).toBe(answer);
});

test.each([
  { ios: false, batches: [[["a", 40]], [["a", 41]]] },
  { ios: true, batches: [[["a", 41]]] },
])("sizes come at once, on iOS once a frame and each row once: $ios", ({ ios, batches }) => {
  vi.useFakeTimers();
  const onBatch = vi.fn();
  let report = (_height: number) => {};
  const measurer = createSizeMeasurer({
    platform: { isIOSWebKit: () => ios },
    onBatch,
    createObserver: (callback) => {
      const observer = { observe() {}, unobserve() {}, disconnect() {} };
      report = (blockSize) => {
        const size = [{ blockSize, inlineSize: 0 }];
        const entry = {
          target: row,
          borderBoxSize: size,
          contentBoxSize: size,
          devicePixelContentBoxSize: size,
        };
        callback([{ ...entry, contentRect: new DOMRect() }], observer);
      };
      return observer;
    },
  });
  const row = document.createElement("div");
  measurer.observe(row, "a");
  for (const height of [40.4, 41.3, 0]) report(height);
  vi.runAllTimers();
  vi.useRealTimers();
  expect(onBatch.mock.calls).toEqual(batches.map((batch) => [batch]));
});
