import { translate } from "@/shared/lib/i18n/translate";
import { asList, asNonBlankText, asRecord } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { extractCardBlock, hasCardBlock, isActionBlockText } from "./cardBlocks";

/** What stands in a list for a message that is only a card. Empty without one. */
export function cardHeading(text: string): string {
  if (!hasCardBlock(text) || isActionBlockText(text)) return "";
  const card = asRecord(parseJson(extractCardBlock(text)?.payloadRaw));
  const blocks = asList(card?.blocks).map(asRecord);
  const first = blocks.find((block) => block?.t === "header") ?? blocks.find((block) => block?.text);
  const heading = asNonBlankText(first?.text) ?? asNonBlankText(asRecord(card?.app)?.name);
  if (heading) return heading;

  const app = extractCardBlock(text, "app") ?? extractCardBlock(text, "market-card");
  const name = asNonBlankText(asRecord(parseJson(app?.payloadRaw))?.name);
  return name ? translate("Приложение «{{name}}»", { name }) : translate("Вложение");
}
