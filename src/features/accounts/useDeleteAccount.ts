import { useState } from "react";
import { useNavigate } from "react-router";
import { authDebugLog, errorName } from "@/shared/lib/diagnostics/authJournal";
import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { isAuthExpiredError } from "@/shared/lib/session/errors";
import { appToast } from "@/shared/lib/toast";
import { setSessionEnding } from "./sessionTransition";
import { clearLocalSession, deleteAccount } from "./signOut";
import { runSignOutStepsInTime } from "./signOutSteps";

type DeletionOutcome = "deleted" | "auth-expired" | "blocked" | "error";

export function useDeleteAccount() {
  const navigate = useNavigate();
  const [isDeleting, setIsDeleting] = useState(false);
  const [errorMessage, setErrorMessage] = useState<string | null>(null);

  const run = async (): Promise<DeletionOutcome> => {
    setErrorMessage(null);
    setIsDeleting(true);
    const outcome = await tryToDelete();
    if (outcome === "deleted") {
      setSessionEnding(true);
      await runSignOutStepsInTime();
      await clearLocalSession();
      appToast.success(translate("Аккаунт удалён"));
      navigate("/login", { replace: true });
    } else if (outcome === "error") {
      setErrorMessage(translate("Не удалось удалить аккаунт. Попробуйте ещё раз через минуту."));
    }
    setIsDeleting(false);
    return outcome;
  };

  return { deleteAccount: run, isDeleting, errorMessage, forgetError: () => setErrorMessage(null) };
}

async function tryToDelete(): Promise<DeletionOutcome> {
  try {
    await deleteAccount();
    return "deleted";
  } catch (error) {
    if (isAuthExpiredError(error)) {
      authDebugLog("HANDLE_AUTH_EXPIRED_TRIGGER", { source: "delete-account", errorName: errorName(error) });
      void handleAuthExpired("delete-account");
      return "auth-expired";
    }
    const { status, errorCode } = error instanceof ApiError ? error : {};
    // The account went away before, or an earlier answer was lost.
    if (status === 404 && errorCode === "USER_NOT_FOUND") return "deleted";
    return status === 403 && errorCode === "USER_BLOCKED" ? "blocked" : "error";
  }
}
