import type { StreamSettings } from "@/entities/stream-settings/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { listTabKeys, readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { record, text } from "@/shared/lib/wire/record";

type Texts = Pick<StreamSettings, "name" | "description">;

const PREFIX = "qlo:new-stream:";
const keyOf = (teamId: string) => `${PREFIX}${useViewerStore.getState().viewer?.uuid}:${teamId}`;
const parseTexts = record({ name: text("name"), description: text("description") });
registerResetStep(() => listTabKeys(PREFIX).forEach(removeTab));

/** Phones drop a page that nobody looks at for a while, and load it anew without a question. */
export function keepNewStreamTexts(teamId: string, texts: Texts | undefined): void {
  if (texts) writeTab(keyOf(teamId), JSON.stringify({ name: texts.name, description: texts.description }));
  else removeTab(keyOf(teamId));
}

export const readNewStreamTexts = (teamId: string): Texts | null =>
  parseTexts(parseJson(readTab(keyOf(teamId))));
