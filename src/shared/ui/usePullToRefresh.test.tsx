import { act, useRef } from "react";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "./showOnTestPage";
import { usePullToRefresh } from "./usePullToRefresh";

function List({ onRefresh }: { onRefresh: () => Promise<void> }) {
  const scroller = useRef<HTMLElement>(null);
  const { pullOffset, isRefreshing } = usePullToRefresh(scroller, onRefresh);
  return <main ref={scroller}>{`${pullOffset}${isRefreshing ? " refreshing" : ""}`}</main>;
}

async function showList() {
  let finish = () => {};
  const onRefresh = vi.fn(() => new Promise<void>((done) => (finish = done)));
  const { host } = await showOnTestPage(<List onRefresh={onRefresh} />);
  const list = host.querySelector("main");
  const touch = (type: string, clientX = 0, clientY = 0) =>
    act(async () => {
      const event = new Event(`touch${type}`, { bubbles: true });
      list?.dispatchEvent(Object.assign(event, { touches: [{ clientX, clientY }] }));
    });
  return { list, touch, onRefresh, finish: () => act(async () => finish()) };
}

test("a list pulled far enough is loaded again, once", async () => {
  const { list, touch, onRefresh, finish } = await showList();
  await touch("start");
  await touch("move", 0, 190);
  expect(list?.textContent).toBe("76");
  await touch("end");
  expect([list?.textContent, onRefresh.mock.calls.length]).toEqual(["0", 0]);

  await touch("start");
  await touch("move", 15, 250);
  await touch("end");
  expect(list?.textContent).toBe("80 refreshing");
  await touch("start");
  await touch("move", 0, 250);
  await touch("end");
  expect(onRefresh).toHaveBeenCalledOnce();
  await finish();
  expect(list?.textContent).toBe("0");
});

test("a sideways swipe and a scrolled list are no pull", async () => {
  const { list, touch } = await showList();
  await touch("start");
  await touch("move", 16, 100);
  await touch("move", 0, 250);
  expect(list?.textContent).toBe("0");
  await touch("end");

  if (list) list.scrollTop = 5;
  await touch("start");
  if (list) list.scrollTop = 0;
  await touch("move", 0, 250);
  expect(list?.textContent).toBe("0");
});
