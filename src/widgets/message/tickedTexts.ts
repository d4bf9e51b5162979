import { create } from "zustand";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { loadAfterStart } from "@/shared/lib/react/afterStart";

const taskToggle = loadAfterStart(() => import("./taskToggle"));

/** Messages as their boxes were ticked here. The answer and the event of one tick don't know of the next one yet. */
const useTickedTexts = create<Record<string, { text: string } | undefined>>()(() => ({}));

/** Undefined when every tick is saved. */
export const useTickedText = (messageId: string) => useTickedTexts((texts) => texts[messageId]?.text);

export async function tickTask(
  { id, text }: Pick<ThreadMessageView, "id" | "text">,
  index: number,
  save: (messageId: string, text: string) => Promise<void>,
): Promise<void> {
  const { toggleTaskInText } = await taskToggle.load();
  const changed = toggleTaskInText(useTickedTexts.getState()[id]?.text ?? text, index);
  if (changed === null) return;
  const ticked = { text: changed };
  useTickedTexts.setState({ [id]: ticked });
  await save(id, changed);
  if (useTickedTexts.getState()[id] === ticked) useTickedTexts.setState({ [id]: undefined });
}
