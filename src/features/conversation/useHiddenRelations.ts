import { create } from "zustand";
import { useHiddenRelationCopies } from "@/entities/relations/hiddenCopiesStore";
import { offers } from "@/shared/config/contours";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useThreadData } from "./threadData";

interface HiddenRelations {
  hidden: ReadonlySet<string>;
  toggle: (relationId: string) => void;
}

/** The relations whose copied messages this conversation doesn't show. */
export function useHiddenRelations(): HiddenRelations {
  const threadId = useThreadData(({ about }) => about.id);
  const chosen = useHiddenRelationCopies(threadId);
  const passing = usePassingChoice(threadId);
  return offers("relationNeighbours") ? chosen : passing;
}

const NO_CHOICES: ReadonlyMap<string, boolean> = new Map();
const useChoices = create<{ threadId: string; isHidden: ReadonlyMap<string, boolean> }>()(() => ({
  threadId: "",
  isHidden: NO_CHOICES,
}));

/** Copies out of related chats start hidden, and a choice lasts until one is made in another conversation. */
function usePassingChoice(threadId: string): HiddenRelations {
  const relations = useThreadData((data) => data.relations?.list);
  const isHidden = useChoices((last) => (last.threadId === threadId ? last.isHidden : NO_CHOICES));
  const atFirst = new Map((relations ?? []).map(({ id, channel }) => [id, !channel]));
  const hidden = useSame<ReadonlySet<string>>(
    new Set(
      [...new Map([...atFirst, ...isHidden])].flatMap(([id, isHiddenNow]) => (isHiddenNow ? [id] : [])),
    ),
  );
  const toggle = useStableCallback((id: string) =>
    useChoices.setState({ threadId, isHidden: new Map(isHidden).set(id, !hidden.has(id)) }),
  );
  return { hidden, toggle };
}
