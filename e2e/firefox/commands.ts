import type { Page } from "playwright-core";
import { fingersOn } from "./fingers.ts";
import { compose, endWord, pressInWord } from "./inputMethod.ts";
import { pause, setFontSize } from "./program.ts";

/** Understands those of Chromium's own commands that journeys use and Firefox has a way for. */
export function commandsOn(page: Page) {
  const touch = fingersOn(page);
  let resume = () => {};
  return {
    async send(command: string, parameters: object = {}) {
      if (command === "Input.dispatchTouchEvent") return touch(parameters as Parameters<typeof touch>[0]);
      if (command === "Page.setFontSizes") {
        const { fontSizes } = parameters as { fontSizes: { standard: number } };
        return setFontSize(page, fontSizes.standard);
      }
      const { text = "", code = "" } = parameters as { text?: string; code?: string };
      if (command === "Input.imeSetComposition") return compose(page, text);
      if (command === "Input.insertText") return endWord(page, text);
      if (command === "Input.dispatchKeyEvent") return pressInWord(page, code);
      if (command === "Debugger.enable") return;
      if (command === "Debugger.pause") {
        resume = await pause(page);
        return;
      }
      if (command === "Debugger.resume") return resume();
      // The journey has filled what the page writes itself; databases keep their room.
      if (command === "Storage.overrideQuotaForOrigin") return;
      // No page can be slowed down. What holds on a slow one must hold here too.
      if (command === "Emulation.setCPUThrottlingRate") return;
      throw new Error(`Firefox has no ${command}`);
    },
    detach: async () => {},
  };
}
