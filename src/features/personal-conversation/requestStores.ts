import { createRequestStore } from "@/shared/lib/react/createRequestStore";

export const usePersonalDeleteRequestStore = createRequestStore<{ chatId: string; title?: string }>();

/** A chat of two stays what it is: who wants more people there makes a group of all of them. */
export const useGroupRequestStore = createRequestStore<{ people: readonly { id: string; name: string }[] }>();
