import { ipcMain } from "electron";
import { DESKTOP_CHANNELS } from "../src/shared/lib/desktop/contract.ts";
import { isSupportedLanguage } from "../src/shared/lib/i18n/languages.ts";
import { i18n, loadLanguageBundle } from "../src/shared/lib/i18n/translate.ts";
import { asRecord } from "../src/shared/lib/wire/fields.ts";
import { readJson, writeJson } from "./jsonFile.ts";
import { userFile } from "./place.ts";
import { host } from "./state.ts";

/** Menus speak the language of the pages: at first the one of the last start, until there is a page. */
export async function listenLanguage(): Promise<void> {
  const file = userFile("language.json");
  ipcMain.on(DESKTOP_CHANNELS.language, async (_event, language: unknown) => {
    if (await speak(language)) writeJson(file, { language });
  });
  await speak(asRecord(readJson(file))?.language);
}

let wanted = "";

/** False when nothing has changed. */
async function speak(language: unknown): Promise<boolean> {
  if (!isSupportedLanguage(language)) return false;
  wanted = language;
  try {
    await loadLanguageBundle(language);
  } catch (error) {
    host.log("app", "language not loaded", { language, reason: String(error) });
    return false;
  }
  if (wanted !== language || i18n.language === language) return false;
  i18n.changeLanguage(language);
  return true;
}
