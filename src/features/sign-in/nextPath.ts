import { isSafeRedirectPath } from "@/shared/lib/safeUrl";

/** Where somebody goes who has signed in: the page he came for, else his own. */
export function nextPathAfterSignIn({ search }: { search: string }): string {
  const next = new URLSearchParams(search).get("next");
  return next && isSafeRedirectPath(next) ? next : "/me";
}
