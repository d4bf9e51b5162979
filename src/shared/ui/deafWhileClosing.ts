import type { SyntheticEvent } from "react";

function swallow(event: SyntheticEvent): void {
  if (!event.currentTarget.hasAttribute("data-closed")) return;
  event.preventDefault();
  event.stopPropagation();
}

/** For a popup of the kit. While it fades it is still there, and a double click would do its work a second time. */
export const DEAF_WHILE_CLOSING = { onClickCapture: swallow, onSubmitCapture: swallow };
