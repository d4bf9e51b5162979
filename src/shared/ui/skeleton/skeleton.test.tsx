import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "../showOnTestPage";
import { Skeleton } from "./Skeleton";
import { SkeletonRegion } from "./SkeletonRegion";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const bones = () =>
  [...document.querySelectorAll<HTMLElement>("[data-slot=skeleton]")].map(({ style }) => ({
    x: style.getPropertyValue("--sk-x"),
    phase: Number.parseInt(style.getPropertyValue("--sk-phase"), 10),
  }));

test("bones that come later shimmer in step with the others, also after the window changed", async () => {
  const steps: string[] = [];
  let left = 10;
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockImplementation(() => {
    steps.push("read");
    return new DOMRect(left, 0, 50, 10);
  });
  const write = CSSStyleDeclaration.prototype.setProperty;
  vi.spyOn(CSSStyleDeclaration.prototype, "setProperty").mockImplementation(function (
    this: CSSStyleDeclaration,
    ...change
  ) {
    steps.push("write");
    write.apply(this, change);
  });

  const { show } = await showOnTestPage(<Skeleton key="a" />);
  await vi.advanceTimersByTimeAsync(700);
  await show([<Skeleton key="a" />, <Skeleton key="b" />]);
  const [first, second] = bones();
  expect(((first?.phase ?? 0) - (second?.phase ?? 0) + 2400) % 2400).toBe(700);

  left = 30;
  steps.length = 0;
  await act(async () => window.dispatchEvent(new Event("resize")));
  expect(bones().map(({ x }) => x)).toEqual(["30px", "30px"]);
  expect(steps.join(" ")).toMatch(/^read read write/);
  expect(steps.slice(2)).not.toContain("read");
});

test("loading is announced once, and a placeholder that follows another does not flash", async () => {
  const list = (
    <SkeletonRegion key="list" label="Загрузка чатов">
      <SkeletonRegion label="Загрузка списка" />
    </SkeletonRegion>
  );
  const detail = <SkeletonRegion key="detail" label="Загрузка чата" />;
  const announced = () =>
    [...document.querySelectorAll("[role=status]")].map((region) => [
      region.getAttribute("aria-label"),
      region.classList.contains("skeleton-region"),
    ]);

  await vi.advanceTimersByTimeAsync(1000);
  const { show } = await showOnTestPage(list);
  expect(announced()).toEqual([["Загрузка чатов", true]]);

  await show(null);
  await vi.advanceTimersByTimeAsync(200);
  await show(detail);
  expect(announced()).toEqual([["Загрузка чата", false]]);

  await show(null);
  await vi.advanceTimersByTimeAsync(400);
  await show(detail);
  expect(announced()).toEqual([["Загрузка чата", true]]);
});
