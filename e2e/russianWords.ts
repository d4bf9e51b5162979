import type { Page } from "playwright-core";

const letters = (text: string) => text.toLowerCase().replace(/[^а-яё]+/g, " ");

/**
 * Listens to what the service tells the page, from now on. What is Russian on the screen and didn't come from
 * there, nobody wrote: it is a text of the interface.
 */
export function followRussian(page: Page) {
  const told: Promise<string>[] = [];
  page.on("response", (response) => {
    const isData = response.headers()["content-type"]?.includes("json");
    if (isData) told.push(response.text().catch(() => ""));
  });
  page.on("websocket", (socket) =>
    socket.on("framereceived", ({ payload }) => told.push(Promise.resolve(String(payload)))),
  );

  return async function findRussianTexts(): Promise<string[]> {
    const texts = await page.evaluate(readTexts);
    const written = letters((await Promise.all(told)).join(" "));
    // One or two letters stand for a name.
    const isOwn = (phrase: string) => phrase.length < 3 || written.includes(phrase);
    return texts.filter(
      (text) => !text.split(/[^А-Яа-яЁё ]+/).every((phrase) => isOwn(letters(phrase).trim())),
    );
  };
}

/** Also what is only read aloud; the name of a language stands in that language. */
function readTexts(): string[] {
  const texts: (string | null)[] = [document.title];
  const nodes = document.createTreeWalker(document.body, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  while (nodes.nextNode()) {
    const node = nodes.currentNode;
    const element = node instanceof Element ? node : node.parentElement;
    if (element?.closest("[lang=ru]:not(html), script, style")) continue;
    if (node !== element) texts.push(node.textContent);
    else
      for (const name of ["aria-label", "title", "placeholder", "alt"])
        texts.push(element.getAttribute(name));
  }
  return texts.filter((text) => text !== null);
}
