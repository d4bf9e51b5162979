import type { RelationEntry } from "@/features/relations/relationEntry";
import { translate } from "@/shared/lib/i18n/translate";
import { relationPrefix, relationTitle } from "./relationTexts";

export interface GraphPlace {
  id: string;
  label: string;
  prefix: string;
  /** Missing for the chat in the middle. */
  relation?: RelationEntry;
}

/** The chat itself first, then each place that it is related to. Empty without any. */
export function graphPlaces(
  threadId: string,
  title: string,
  relations: readonly RelationEntry[],
): GraphPlace[] {
  const places = new Map<string, GraphPlace>([
    [threadId, { id: threadId, label: title || translate("Чат"), prefix: "" }],
  ]);
  for (const relation of relations) {
    const { id } = relation;
    if (places.has(id)) continue;
    places.set(id, { id, label: relationTitle(relation), prefix: relationPrefix(relation), relation });
  }
  return places.size > 1 ? [...places.values()] : [];
}

export const NODE = { width: 220, height: 50 };
/** From one place to the next along the circle. */
const STEP = 280;

/** The upper left corners: the first place in the middle, the others around it, clockwise from the top. */
export function placeAround(count: number): { x: number; y: number }[] {
  const others = count - 1;
  const radius = Math.max(1.2 * NODE.width, (others * STEP) / (2 * Math.PI));
  const cornerOf = (x: number, y: number) => ({ x: x - NODE.width / 2, y: y - NODE.height / 2 });
  const around = Array.from({ length: others }, (_, index) => {
    const angle = (2 * Math.PI * index) / others - Math.PI / 2;
    return cornerOf(Math.cos(angle) * radius, Math.sin(angle) * radius);
  });
  return [cornerOf(0, 0), ...around];
}
