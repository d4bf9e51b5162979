import { mayBeElsewhere } from "@/entities/teams/workspaceEntry";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import type { UnlessElsewhereProps } from "./AskElsewhere";

const AskElsewhere = lazyAfterStart(
  () => import("./AskElsewhere"),
  ({ placeholder }) => placeholder,
);

/**
 * An address that was copied, or came with a push, doesn't name its workspace: before the viewer reads that there is no
 * such page, his other workspaces are asked for it, and the one that has it takes the screen.
 */
export const UnlessElsewhere = (props: UnlessElsewhereProps) =>
  mayBeElsewhere() ? <AskElsewhere {...props} /> : props.children;
