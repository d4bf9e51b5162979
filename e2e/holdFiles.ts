import type { Page } from "playwright-core";

/** Parts of the client with such names come only once the function is called that this gives. */
export async function holdFiles(page: Page, names: RegExp): Promise<() => void> {
  let letThrough = () => {};
  const isLetThrough = new Promise<void>((done) => {
    letThrough = done;
  });
  await page.route(names, async (route) => {
    await isLetThrough;
    await route.continue();
  });
  return letThrough;
}
