import type { ReactNode } from "react";

export interface ComposerProps {
  /** Above the input row. */
  headerBanner?: ReactNode;
  /** Beside the text on wide screens, in the menu of the send button on phones. */
  toolbarExtras?: ReactNode;
}

/** Where messages are written. Reads the conversation from its contexts. */
export function Composer(_props: ComposerProps): ReactNode {
  throw new Error("Composer is not there yet");
}
