import type { By } from "selenium-webdriver";
import type { WebKitPage } from "./openWebKit.ts";

// The engine knows no touch screen here, so the page is told what an iPhone tells it.

export const holdFinger = ({ driver }: WebKitPage, what: By) =>
  driver.executeScript((target: Element) => {
    const { x, y } = target.getBoundingClientRect();
    const finger = { pointerType: "touch", isPrimary: true, clientX: x + 10, clientY: y + 5, bubbles: true };
    target.dispatchEvent(new PointerEvent("pointerdown", finger));
    return new Promise<void>((done) => {
      setTimeout(() => {
        target.dispatchEvent(new PointerEvent("pointerup", finger));
        done();
      }, 700);
    });
  }, driver.findElement(what));

/** Moves a list down, which then glides on as far as it can. Says whether anything else has moved it meanwhile. */
export const swipeDown = ({ driver }: WebKitPage, list: By): Promise<"smooth" | "torn"> =>
  driver.executeScript(async (list: Element) => {
    let { scrollTop } = list;
    let isTorn = false;
    const scroll = async (by: number) => {
      isTorn ||= list.scrollTop !== scrollTop;
      list.scrollTop -= by;
      scrollTop = list.scrollTop;
      // Before the page does anything else.
      list.dispatchEvent(new Event("scroll"));
      await new Promise(requestAnimationFrame);
    };
    const tell = (type: string) => list.dispatchEvent(new Event(type));
    tell("touchstart");
    for (let moves = 0; moves < 4; moves++) {
      tell("touchmove");
      await scroll(200);
    }
    const isAtEdge = scrollTop === 0;
    tell("touchend");
    if (isAtEdge) return "smooth";
    for (let speed = 400; speed > 4 && scrollTop > 0; speed *= 0.8) await scroll(speed);
    return isTorn ? "torn" : "smooth";
  }, driver.findElement(list));
