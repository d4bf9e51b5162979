import { useViewerUuid } from "@/entities/users/viewerStore";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { usePushPermissionFor } from "./usePushPermissionFor";

/** Marks what waits for the user's permission. */
export const AMBER_DOT = "size-2 rounded-full bg-[#e09a2b]";

/** In the corner of a control behind which the browser can be asked, until it was. */
export function PushPermissionDot({ className }: { className?: string }) {
  const push = usePushPermissionFor(useViewerUuid());
  if (push?.permission !== "default") return null;
  return (
    <span
      aria-hidden
      data-testid="push-permission-dot"
      className={mergeClassNames(
        AMBER_DOT,
        "pointer-events-none absolute top-0 right-0 ring-2 ring-card",
        className,
      )}
    />
  );
}
