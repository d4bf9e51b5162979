import { useThreadData } from "@/features/conversation/threadData";
import { offers } from "@/shared/config/contours";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { assistPlaceOf, shareTargetOf } from "@/widgets/composer-apps/composerAppPlaces";
import { useComposerAssistantApps } from "@/widgets/composer-apps/useComposerAssistantApps";

export type ComposerAppsState = ReturnType<typeof useComposerApps>;

const NONE: never[] = [];

/** Which apps the composer offers, and which of them is open. */
export function useComposerApps(isOffered: boolean) {
  const thread = useThreadData(({ about }) => about);
  const items = useComposerAssistantApps();
  const [opened, open] = useKeyedState<{ assistantId: string } | "sharing" | null>(thread.id, null);
  const hasApps = isOffered && Boolean(thread.teamId) && offers("apps");
  const assistPlace = hasApps ? assistPlaceOf(thread) : null;
  const assistants = assistPlace ? items : NONE;
  return {
    assistPlace,
    assistants,
    shareTarget: hasApps ? shareTargetOf(thread) : null,
    /** Closed too when the app is gone. */
    assistant: assistants.find(({ id }) => typeof opened === "object" && id === opened?.assistantId) ?? null,
    isSharing: opened === "sharing",
    open,
    close: () => open(null),
  };
}
