import { mePath } from "@/shared/lib/routes/paths";
import { isSafeRedirectPath } from "@/shared/lib/safeUrl";

/** Where somebody goes who is signed in: the page he came for, else where he was, else his own. */
export function nextPathAfterSignIn({ search }: { search: string }, lastPath: string | null = null): string {
  const next = new URLSearchParams(search).get("next");
  return next && isSafeRedirectPath(next) ? next : (lastPath ?? mePath());
}
