import { useHiddenRelationCopies } from "@/entities/relations/hiddenCopiesStore";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { isNonRegistryContour } from "@/shared/config/contours";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";

type Id = string;

interface HiddenRelations {
  hiddenRelationIds: ReadonlySet<string>;
  toggleRelationChannelVisibility: (relationId: Id) => void;
}

/** The relations whose copied messages this conversation doesn't show. */
export function useHiddenRelations(
  threadId: Id,
  relations: readonly RelationEntry[] | undefined,
): HiddenRelations {
  const chosen = useHiddenRelationCopies(threadId);
  const passing = usePassingChoice(threadId, relations);
  const { hidden, toggle } = isNonRegistryContour() ? chosen : passing;
  return {
    hiddenRelationIds: hidden,
    toggleRelationChannelVisibility: useStableCallback((relationId: Id) => toggle(String(relationId))),
  };
}

/** Copies out of related chats start hidden, and a choice lasts as long as the conversation is on screen. */
function usePassingChoice(threadId: Id, relations: readonly RelationEntry[] | undefined) {
  const [isHidden, setHidden] = useKeyedState(threadId, NO_CHOICES);
  const shown = new Map((relations ?? []).map(({ id, channel }) => [String(id), !channel]));
  const hidden = useSame<ReadonlySet<string>>(
    new Set([...new Map([...shown, ...isHidden])].flatMap(([id, isHiddenNow]) => (isHiddenNow ? [id] : []))),
  );
  const toggle = (id: string) => setHidden(new Map(isHidden).set(id, !hidden.has(id)));
  return { hidden, toggle };
}

const NO_CHOICES: ReadonlyMap<string, boolean> = new Map();
