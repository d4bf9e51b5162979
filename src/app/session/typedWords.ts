import { useThreadDraftsStore, useThreadEditDraftsStore } from "@/entities/drafts/store";
import { wipeCardUserState } from "@/entities/messages/cardAnswersStore";
import { useViewerStore } from "@/entities/users/viewerStore";
import { readJwtUserId } from "@/shared/lib/session/jwt";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { readLocal, removeLocal, writeLocal } from "@/shared/lib/storage/localStore";
import { removeTypedStorage } from "./privateStorage";

/** Whose words have stayed here after his session had ended by itself. */
const WAITING_FOR_KEY = "qlo:typed-words-of";

/** Called while the page still knows who was signed in; another tab may have removed the tokens already. */
export function keepTypedWords(): string | null {
  const access = readAccessToken();
  const userId = (access && readJwtUserId(access)) || useViewerStore.getState().viewer?.id;
  if (userId) writeLocal(WAITING_FOR_KEY, userId);
  return readLocal(WAITING_FOR_KEY);
}

/** What was written and not sent: of anybody but this user. */
export const typedWordsSteps = (userId?: string | null): (() => unknown)[] =>
  userId && readLocal(WAITING_FOR_KEY) === userId
    ? []
    : [
        () => removeLocal(WAITING_FOR_KEY),
        () => useThreadDraftsStore.getState().clearAll(),
        () => useThreadEditDraftsStore.getState().clearAll(),
        wipeCardUserState,
        ...resetStepsOf("typed"),
        removeTypedStorage,
      ];
