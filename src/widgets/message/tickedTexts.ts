import { create } from "zustand";
import type { ThreadMessage } from "@/entities/messages/records";

/** Messages as their boxes were ticked here. The answer and the event of one tick don't know of the next one yet. */
const useTickedTexts = create<Record<string, { text: string } | undefined>>()(() => ({}));

/** Undefined when every tick is saved. */
export const useTickedText = (messageId: string) => useTickedTexts((texts) => texts[messageId]?.text);

export async function tickTask(
  { id, text }: Pick<ThreadMessage, "id" | "text">,
  toggle: (text: string) => string | null,
  save: (messageId: string, text: string) => Promise<void>,
): Promise<void> {
  const changed = toggle(useTickedTexts.getState()[id]?.text ?? text);
  if (changed === null) return;
  const ticked = { text: changed };
  useTickedTexts.setState({ [id]: ticked });
  await save(id, changed);
  if (useTickedTexts.getState()[id] === ticked) useTickedTexts.setState({ [id]: undefined });
}
