import { withTimeout } from "@/shared/lib/async/abort";
import { runSignOutSteps } from "@/shared/lib/session/hooks";

const LIMIT_MS = 3000;

/** What other modules undo on the service, like the push registration, keeps nobody in an account for longer. */
export async function runSignOutStepsInTime(): Promise<void> {
  await withTimeout(runSignOutSteps(), LIMIT_MS, () => new Error("sign-out steps timeout")).catch(() => {});
}
