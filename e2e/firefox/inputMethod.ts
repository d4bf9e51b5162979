import type { Page } from "playwright-core";
import { runInProgram } from "./program.ts";

const METHOD = `(window.inputMethod ??= Cc["@mozilla.org/text-input-processor;1"].createInstance(Ci.nsITextInputProcessor))`;

/** The word at the cursor, as far as it is put together. */
export async function compose(page: Page, text: string): Promise<void> {
  await runInProgram(
    page,
    `${METHOD}.beginInputTransactionForTests(window);
    ${METHOD}.setPendingCompositionString(${JSON.stringify(text)});
    ${METHOD}.appendClauseToPendingComposition(${text.length}, Ci.nsITextInputProcessor.ATTR_RAW_CLAUSE);
    ${METHOD}.setCaretInPendingComposition(${text.length});
    ${METHOD}.flushPendingComposition();`,
  );
}

/** Takes the place of the word that was put together. */
export async function endWord(page: Page, text: string): Promise<void> {
  await runInProgram(page, `${METHOD}.commitCompositionWith(${JSON.stringify(text)});`);
}

/** A key that the input method keeps to itself. */
export async function pressInWord(page: Page, code: string): Promise<void> {
  await page
    .locator(":focus")
    .dispatchEvent("keydown", { key: "Process", code, keyCode: 229, isComposing: true });
}
