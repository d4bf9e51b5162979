/*
 * Opens the Timeline page of the kit site and measures how its message list behaves: where it
 * stands, what moves, what is drawn and what is announced. One site serves all tests, while each
 * test opens a page of its own through openTimeline. The tests change the conversation through
 * window.sampleConversation or the page's own buttons, then compare positions read from the
 * layout. For drawing and announcements, watchPage must be in the page before its scripts run, and
 * it gathers both in sets on window that the tests read and empty.
 */
import type { Browser, Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type KitSite, openKitSite } from "./kitSite.ts";
import { PHONE, WIDE } from "./world.ts";

let kit: KitSite;

beforeAll(async () => {
  kit = await openKitSite();
});
// If the site failed to open, kit is still undefined, and the question mark keeps a second error
// from hiding the first.
afterAll(() => kit?.stop());

/**
 * Both exist only on pages opened with isWatched, though the types promise them everywhere.
 */
declare global {
  interface Window {
    /** The ids of the messages of which React has drawn some part. */
    drawnMessages: Set<string>;
    /** What a screen reader would say by itself. */
    announced: string[];
  }
}

/**
 * The few parts of React's internal tree that are read here. The alternate is the same part as it
 * was before the commit, or null when it is new.
 */
interface Fiber {
  flags: number;
  memoizedProps: { message?: { id: string } } | null;
  alternate: Fiber | null;
  child: Fiber | null;
  sibling: Fiber | null;
}

/** React tells its developer tools of every commit; a part that was drawn in it carries the flag 1. */
function watchPage(): void {
  window.drawnMessages = new Set();
  window.announced = [];
  const visit = (fiber: Fiber) => {
    const id = fiber.memoizedProps?.message?.id;
    if (id && fiber.flags & 1) window.drawnMessages.add(id);
    // The same child as before means that React left everything below untouched. Going on would be
    // wrong and not just slow, since the parts there still carry flags from earlier commits.
    if (fiber.child === fiber.alternate?.child) return;
    for (let child = fiber.child; child; child = child.sibling) visit(child);
  };
  // React looks for this object once, while it loads, and reports to it only if supportsFiber is
  // set and inject succeeds. That is why it must be there before the page's scripts.
  const hook = {
    supportsFiber: true,
    renderers: new Map(),
    inject: () => 1,
    onCommitFiberRoot: (_: number, root: { current: Fiber }) => visit(root.current),
    onCommitFiberUnmount: () => {},
  };
  Object.assign(window, { __REACT_DEVTOOLS_GLOBAL_HOOK__: hook });

  // Observes the document itself, because the html element may not exist yet when this runs. Only
  // added nodes count. A region that arrives with its text already in it is not recorded, as the
  // change then belongs to its parent outside the region.
  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      const element = target instanceof Element ? target : target.parentElement;
      const region = element?.closest("[aria-live], [role=status], [role=alert]");
      // The nearest region decides, so a part marked off stays silent even inside one that is read
      // aloud.
      if (!region || region.getAttribute("aria-live") === "off") continue;
      for (const { textContent } of addedNodes) if (textContent) window.announced.push(textContent);
    }
  }).observe(document, { childList: true, subtree: true });
}

async function openTimeline(
  query = "",
  { isWatched = false, ...options }: Parameters<Browser["newPage"]>[0] & { isWatched?: boolean } = {},
) {
  // The options come last and so replace the wide viewport and the Russian locale where a test
  // gives its own.
  const page = await kit.browser.newPage({ viewport: WIDE, locale: "ru-RU", ...options });
  // Must come before goto, as an init script affects only documents loaded after it.
  if (isWatched) await page.addInitScript(watchPage);
  // Pictures are answered here without a network and 200 ms late, so that a row is laid out before
  // its picture arrives and has to change its height afterwards.
  await page.route("https://pictures.test/*", async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 200));
    const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300"/>';
    await route.fulfill({ contentType: "image/svg+xml", body: picture });
  });
  await page.goto(`${kit.url}${query}#Timeline`);
  const list = page.getByRole("log", { name: "Сообщения" });
  await list.locator("[data-msg-id]").first().waitFor();
  // The first row may be there before the list has come to rest, and positions measured too early
  // would be wrong.
  await page.waitForTimeout(300);
  return { page, list };
}

const message = (page: Page, id: string) => page.locator(`[data-msg-id="${id}"]`);

/** The row at the top of the view, and one that lies above it. */
const readTop = (list: Locator) =>
  list.evaluate((element) => {
    const { top } = element.getBoundingClientRect();
    const rows = [...element.querySelectorAll("[data-key]")];
    // The first row that reaches more than one pixel below the upper edge. A row partly cut off
    // counts as the one being read; one that merely touches the edge does not.
    const index = rows.findIndex((row) => row.getBoundingClientRect().bottom > top + 1);
    // The other row lies two places higher: with the top row at index 7 it is row 5, so a whole
    // row lies between it and the view. Where no such row exists the key is empty.
    return {
      key: rows[index]?.getAttribute("data-key") ?? "",
      above: rows[index - 2]?.getAttribute("data-key") ?? "",
    };
  });

/** How far a row was from its place in the list, at the worst of all frames, while something happened. */
async function driftDuring(list: Locator, key: string, happen: () => Promise<unknown>): Promise<number> {
  // The handle keeps the record alive in the page, so the frames are watched there while the test
  // goes on here.
  const watch = await list.evaluateHandle((element, key) => {
    // Measured from the top of the list, so that a list which itself moves in the window does not
    // count as drift.
    const place = () => {
      const row = element.querySelector(`[data-key="${key}"]`);
      // A row that has left the page gives NaN. Math.max hands NaN on through all later frames, so
      // the result can't be 0 and the loss is noticed.
      return (row?.getBoundingClientRect().top ?? Number.NaN) - element.getBoundingClientRect().top;
    };
    const start = place();
    const seen = { drift: 0, isOver: false };
    // The last observer is called when the list has answered all changes of size: what is then there is painted.
    const look = () =>
      requestAnimationFrame(() => {
        // A new observer always reports once after it starts to observe, even if no size has
        // changed. Hence one is made for every frame and dropped after its first call.
        const frame = new ResizeObserver(() => {
          frame.disconnect();
          seen.drift = Math.max(seen.drift, Math.abs(place() - start));
          if (!seen.isOver) look();
        });
        frame.observe(element);
      });
    look();
    return seen;
  }, key);
  await happen();
  // Leaves time for what comes late, such as a picture that is answered after 200 ms.
  await list.page().waitForTimeout(700);
  return watch.evaluate((seen) => {
    // Ends the loop in the page; otherwise it would go on beside the next measurement.
    seen.isOver = true;
    return seen.drift;
  });
}

test.each(["no-preference", "reduce"] as const)(
  "the row being read never moves: motion %s",
  async (motion) => {
    const { page, list } = await openTimeline("", { reducedMotion: motion });
    // The reader has been in another tab and missed nothing: no later message is one to come back to.
    for (const state of ["hidden", "visible"]) {
      await page.evaluate((value) => {
        // The own property hides the browser's getter. It must be configurable, or the second
        // round could not set it to visible.
        Object.defineProperty(document, "visibilityState", { value, configurable: true });
        document.dispatchEvent(new Event("visibilitychange"));
      }, state);
    }
    await list.hover();
    // Leaves the end of the list, where it would follow new messages, and gets a row with others
    // above and below it.
    await page.mouse.wheel(0, -2500);
    await page.waitForTimeout(400);
    const { key, above } = await readTop(list);
    const change = (text: string) =>
      page.evaluate(
        ([id = "", text]) => window.sampleConversation.change(id, { text, updatedAt: 1 }),
        [above, text],
      );

    // They run in this order on one page. The picture replaces the long text, so that row shrinks
    // as well as grows, and the last step keeps the width of 900 so that only the height changes.
    const happenings: Record<string, () => Promise<unknown>> = {
      "a message arrives": () => page.getByRole("button", { name: "Получить сообщение" }).click(),
      "older messages arrive": () => page.evaluate(() => window.sampleConversation.loadMore()),
      "a row above grows": () => change("Стало длиннее.\n\n".repeat(9)),
      "a picture above loads": () => change("https://pictures.test/late.png"),
      "the window gets narrower": () => page.setViewportSize({ ...WIDE, width: 900 }),
      "the window gets lower": () => page.setViewportSize({ width: 900, height: 500 }),
    };
    for (const [name, happen] of Object.entries(happenings)) {
      // The name is compared along with the number so that a failure tells which happening moved
      // the row. The start is measured anew each time, so drifts don't add up.
      expect([name, await driftDuring(list, key, happen)]).toEqual([name, 0]);
    }
    await page.close();
  },
);

test("at its end a conversation stays there while a message comes and the keyboard of a phone opens", async () => {
  const { page, list } = await openTimeline("", { viewport: PHONE, isMobile: true, hasTouch: true });
  // What is left to scroll below the view: 5000 high, scrolled by 4400 and 600 visible gives 0,
  // the very end.
  const distance = () => list.evaluate((list) => list.scrollHeight - list.scrollTop - list.clientHeight);
  await page.evaluate(() => window.sampleConversation.toggleReaction("sample-row-299", "🔥"));
  // Read at once without polling: the row has just grown by a reaction, and the list must already
  // have followed.
  expect(await distance()).toBe(0);
  // The lower window plays the part of the opened keyboard.
  await page.setViewportSize({ ...PHONE, height: 430 });
  await expect.poll(distance).toBe(0);
  await page.getByRole("button", { name: "Получить сообщение" }).tap();
  // The distance is 0 before the message comes too, so its text must be seen first for the next
  // check to mean anything.
  await list.getByText("Добрый день!").waitFor();
  await expect.poll(distance).toBe(0);
  await page.close();
});

test("a conversation opens at its first unread message, and its button leads to the end", async () => {
  const { page, list } = await openTimeline("?unread=29");
  const divider = list.getByText("Непрочитанные сообщения");
  const edge = await list.boundingBox();
  const place = await divider.boundingBox();
  expect((place?.y ?? 0) - (edge?.y ?? 0)).toBeLessThan(50);
  // The row right after the divider is the first unread one: from 271 to 299 there are 29 rows.
  expect(
    await list.evaluate((list) =>
      list.querySelector("[data-key=unread-divider] + [data-key]")?.getAttribute("data-key"),
    ),
  ).toBe("sample-row-271");

  const toEnd = page.getByRole("button", { name: /^Прокрутить к \d+ нов/ });
  // Keeps only the digits of the label, so that a text such as 12 новых gives 12.
  const countBelow = async () => Number((await toEnd.textContent())?.replace(/\D/g, ""));
  const below = await countBelow();
  // Some of the 29 are in view already, and the button counts only those further down.
  expect(below).toBeLessThan(29);
  await page.getByRole("button", { name: "Получить сообщение" }).click();
  await expect.poll(countBelow).toBe(below + 1);
  await toEnd.click();
  await list.getByText("Добрый день!").waitFor();
  await toEnd.waitFor({ state: "detached" });
  await page.close();
});

test.each([
  ["on screen", "sample-row-294"],
  ["far above", "sample-row-210"],
  ["in history that must be loaded first", "sample-row-12"],
])("a quote leads exactly to its message: %s", async (_, target) => {
  const { page, list } = await openTimeline();
  await page.evaluate((replyToId) => {
    // A message of the conversation serves as the pattern, so the answer has all the fields a
    // message needs and only its id, text and quote differ.
    const [first] = window.sampleConversation.store.getState().messages;
    if (first)
      window.sampleConversation.receive({ ...first, id: "answer", text: "Вот о чём речь", replyToId });
  }, target);
  await message(page, "answer").getByTitle("Перейти к цитируемому сообщению").click();
  // The distance between the two middles: a row at 300 with height 40 and a view at 100 with
  // height 460 have theirs at 320 and 330, which gives 10. While the row isn't on the page the
  // result is null, and the poll goes on.
  const fromCentre = async () => {
    const [view, row] = [await list.boundingBox(), await message(page, target).boundingBox()];
    return view && row && Math.abs(row.y + row.height / 2 - view.y - view.height / 2);
  };
  await expect.poll(fromCentre).toBeLessThan(16);
  const landed = await fromCentre();
  await page.waitForTimeout(600);
  // Exactly the same place after 600 ms: once it has landed, nothing may push the list again.
  expect(await fromCentre()).toBe(landed);
  await page.close();
});

test.each([
  ["on screen", "sample-row-298"],
  ["far above", "sample-row-210"],
])("a quote from the folded part of a long message leads to its words: %s", async (_, target) => {
  const { page, list } = await openTimeline();
  await page.evaluate((replyToId) => {
    const { change, receive, store } = window.sampleConversation;
    const text = Array.from({ length: 200 }, (_, index) => `Пункт ${index}.`).join("\n\n");
    change(replyToId, { text, attachments: [] });
    // The offset counts characters of the whole text, blank lines included: 10 × 10 for items 0 to
    // 9, 90 × 11 up to 99 and 90 × 12 up to 189 make 2170.
    const replyQuote = { text: "Пункт 190.", offset: text.indexOf("Пункт 190.") };
    const [first] = store.getState().messages;
    if (first) receive({ ...first, id: "answer", text: "Вот о чём речь", replyToId, replyQuote });
  }, target);
  await message(page, "answer").getByTitle("Перейти к цитируемому сообщению").click();
  const words = message(page, target).getByText("Пункт 190.");
  // Measures the quoted words and not the row, as the middle of 200 paragraphs would say nothing
  // about them.
  const fromCentre = async () => {
    const [view, place] = [await list.boundingBox(), await words.boundingBox()];
    return view && place && Math.abs(place.y + place.height / 2 - view.y - view.height / 2);
  };
  await expect.poll(fromCentre).toBeLessThan(16);
  await page.waitForTimeout(600);
  expect(await fromCentre()).toBeLessThan(16);
  // A highlight is a set of ranges, and a range turned into a string is the text it covers. So the
  // marking must fit the quoted words to the letter, and no marking gives an empty string.
  expect(await page.evaluate(() => [...(CSS.highlights.get("reply-quote") ?? [])].join())).toBe("Пункт 190.");
  await page.close();
});

test("who reacted is told when one points at a reaction, not when it comes under a pointer that rests", async () => {
  const { page } = await openTimeline();
  const react = () => page.evaluate(() => window.sampleConversation.toggleReaction("sample-row-299", "🔥"));
  const reaction = message(page, "sample-row-299").getByTestId("reaction-pill-🔥");
  await react();
  await reaction.hover();
  const people = page.getByTestId("reaction-popup-🔥");
  await people.waitFor();
  // Takes the reaction away under the pointer. The popup must go with it, although the pointer has
  // not left.
  await react();
  await people.waitFor({ state: "detached" });
  await react();
  await reaction.waitFor();
  // The pill is back under a pointer that rests. The popup gets 400 ms to open, which it must not
  // do.
  await page.waitForTimeout(400);
  expect(await people.count()).toBe(0);
  // Another spot than the middle, where the pointer has been so far, so that it really moves.
  await reaction.hover({ position: { x: 8, y: 8 } });
  await people.waitFor();
  await page.close();
});

test("a message that arrives draws its own row alone, and only it is read aloud", async () => {
  const { page, list } = await openTimeline("", { isWatched: true });
  // What reads aloud comes after the start.
  await page.locator("[aria-live=polite]").waitFor({ state: "attached" });
  /** The rows around the view are drawn little by little. */
  const standStill = () =>
    expect
      .poll(async () => {
        // Empties the set and looks whether anything is drawn in the next 200 ms. It succeeds only
        // with an empty set, which is why arrive needs no clearing of its own.
        await page.evaluate(() => window.drawnMessages.clear());
        await page.waitForTimeout(200);
        return page.evaluate(() => window.drawnMessages.size);
      })
      .toBe(0);
  // Takes the entries out as it reads them, so the next call gives only what came since.
  const announced = () => page.evaluate(() => window.announced.splice(0));
  const arrive = async () => {
    await page.getByRole("button", { name: "Получить сообщение" }).click();
    await page.waitForTimeout(300);
    return { drawn: await page.evaluate(() => [...window.drawnMessages]), announced: await announced() };
  };
  await standStill();
  expect(await announced()).toEqual([]);
  // The new message has an id without the row part that the loaded ones have, so a single match
  // shows that no old row was drawn again.
  expect(await arrive()).toEqual({
    drawn: [expect.stringMatching(/^sample-\d+$/)],
    announced: [expect.stringContaining("Добрый день!")],
  });

  await list.hover();
  await page.mouse.wheel(0, -3000);
  await page.getByRole("button", { name: "Перемотать" }).waitFor();
  await standStill();
  expect(await announced()).toEqual([]);
  // Far from the end the new row lies outside the view and isn't drawn, and the count is announced
  // in place of the text.
  expect(await arrive()).toEqual({ drawn: [], announced: ["1 новое"] });
  await page.close();
});

test("the room beside a text is as wide as its time, and wider only for larger letters", async () => {
  const { page, list } = await openTimeline();
  // Widths depend on the letters, so the fonts must be there before anything is measured.
  await page.evaluate(() => document.fonts.ready);
  const room = () =>
    list.evaluate((element) => {
      // Finds a last paragraph whose container is directly followed by a footer that stands in the
      // line.
      const text = element.querySelector(':has(+ [data-status-footer="inline"]) > p:last-child');
      if (!text) throw new Error("No text has its time beside it");
      // The room is held by the paragraph's ::after. Its width in pixels is compared with
      // --meta-width taken as a multiple of 16 px, so 2.5 stands for 40 and a result of 0 means
      // that both agree.
      const { width } = getComputedStyle(text, "::after");
      return (
        Number.parseFloat(width) -
        16 * Number.parseFloat(getComputedStyle(text).getPropertyValue("--meta-width"))
      );
    });
  expect(await room()).toBe(0);
  // Larger letters need more than the reckoned width, and the room must grow beyond it.
  await page.addStyleTag({ content: ":root { --text-tiny: 16px }" });
  expect(await room()).toBeGreaterThan(10);
  await page.close();
});
