import { useQueryClient } from "@tanstack/react-query";
import { useStore } from "zustand";
import { useThreadStore } from "@/features/conversation/threadData";
import { useSameSelection } from "@/shared/lib/react/useSame";
import { type Composer, composerOf } from "./composerOf";

/** The composer of the open conversation, for whatever part of its screen has to do with it. */
export function useComposer(): Composer {
  const client = useQueryClient();
  return composerOf({ client, thread: useThreadStore() });
}

/** Whoever asks for a part of it is drawn again only when that changes. Letters change none. */
export function useComposerState<T>(select: (state: ReturnType<Composer["state"]["getState"]>) => T): T {
  return useStore(useComposer().state, useSameSelection(select));
}
