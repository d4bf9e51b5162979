import { useThreadDraftsStore, useThreadEditDraftsStore } from "@/entities/drafts/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { readJwtUserId } from "@/shared/lib/session/jwt";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";
import { removeTypedStorage, TYPED_WORDS_OWNER_KEY } from "./privateStorage";

/** Called while the page still knows who was signed in; another tab may have removed the tokens already. */
export function keepTypedWords(): string | null {
  const access = readAccessToken();
  const userId = (access && readJwtUserId(access)) || useViewerStore.getState().viewer?.uuid;
  if (userId) writeLocal(TYPED_WORDS_OWNER_KEY, userId);
  return readLocal(TYPED_WORDS_OWNER_KEY);
}

/** What was written and not sent stays for this user alone. */
export const mayKeepTypedWords = (userId?: string | null): boolean =>
  Boolean(userId) && readLocal(TYPED_WORDS_OWNER_KEY) === userId;

export const typedWordsSteps = (): (() => unknown)[] => [
  () => useThreadDraftsStore.getState().clearAll(),
  () => useThreadEditDraftsStore.getState().clearAll(),
  ...resetStepsOf("typed"),
  removeTypedStorage,
];
