import type { ReactNode } from "react";
import type { SystemNotification } from "@/entities/messages/systemNotification";

interface SystemNoticeProps {
  notification: SystemNotification;
  text: string;
  createdAt: number;
}

/** A word of the service itself, with the ways that lead on from it. */
export function SystemNotice(_props: SystemNoticeProps): ReactNode {
  throw new Error("SystemNotice is being built");
}
