import { sendInto } from "@/features/forward/forwardInto";
import { type TargetSender, useTargetSender } from "@/features/forward/useTargetSender";

/** For `ShareToChatsDialog`: sends a text as it is given. */
export const useTextShareSender = (teamId: string): TargetSender<string> =>
  useTargetSender((text, target) => [sendInto(teamId, target, { text })]);
