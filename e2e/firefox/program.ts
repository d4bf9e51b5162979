import type { EventEmitter } from "node:events";
import type { Page } from "playwright-core";
import { protocolOf } from "./protocol.ts";

/** What a page can't do, the program around it can: the text may use all that its own windows do. */
export async function runInProgram(page: Page, expression: string): Promise<unknown> {
  const protocol = protocolOf(page);
  const { contexts } = (await protocol.send("browsingContext.getTree", { "moz:scope": "chrome" })) as {
    contexts: { context: string }[];
  };
  const target = { context: contexts[0]?.context };
  const answer = (await protocol.send("script.evaluate", { expression, target, awaitPromise: true })) as {
    result?: { value: unknown };
    exceptionDetails?: { text: string };
  };
  if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.text);
  return answer.result?.value;
}

/** All pages of a site share one. 0 when theirs has ended. */
async function processOf(page: Page): Promise<number> {
  const { sessionId } = protocolOf(page);
  const id = await runInProgram(
    page,
    `ChromeUtils.importESModule("chrome://remote/content/shared/NavigableManager.sys.mjs")
      .NavigableManager.getBrowserById("${sessionId}").browsingContext.currentWindowGlobal?.osPid`,
  );
  // Below 0 would be all the processes of the machine.
  return Math.max(0, Number(id) || 0);
}

export async function crash(page: Page): Promise<void> {
  // Else the program would end too.
  await runInProgram(page, 'Services.env.set("MOZ_CRASHREPORTER_SHUTDOWN", "")');
  const id = await processOf(page);
  if (id) process.kill(id, "SIGKILL");
  (page as unknown as EventEmitter).emit("crash", page);
}

/** Nothing runs there until the returned function is called. */
export async function pause(page: Page): Promise<() => void> {
  const id = await processOf(page);
  if (!id) throw new Error("The page has ended");
  process.kill(id, "SIGSTOP");
  return () => process.kill(id, "SIGCONT");
}

/** As in the browser's own settings, of which only new pages hear. */
export async function setFontSize(page: Page, size: number): Promise<void> {
  const setFor = (script: string) => `Services.prefs.setIntPref("font.size.variable.${script}", ${size});`;
  await runInProgram(page, ["x-western", "x-cyrillic"].map(setFor).join(""));
  await page.reload();
}
