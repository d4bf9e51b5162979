import { sleepWithSignal } from "@/shared/lib/async/abort";
import {
  type CallHandoff,
  readCallHandoff,
  removeCallHandoff,
  writeCallHandoff,
} from "@/shared/lib/callWindow/handoff";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { readOwnChoice } from "./howToBegin";

const LOOK_MS = 250;
const WAIT_MS = 6000;

/** Another window takes the call over: it waits until this one is out, and enters as this one was. */
export async function giveCallAway(threadId: string, leave: () => Promise<void>): Promise<void> {
  const { hasMicrophone, hasCamera, isSoundOff } = readOwnChoice();
  const handoff = {
    threadId,
    micEnabled: hasMicrophone,
    cameraEnabled: hasCamera,
    soundEnabled: !isSoundOff,
  };
  diagnosticsLog.lifecycle("callWindow.handoff_leaving", { threadId });
  writeCallHandoff({ ...handoff, left: false });
  await leave();
  writeCallHandoff({ ...handoff, left: true });
}

/** Null when the other window has said nothing. */
export async function awaitCallHandoff(threadId: string): Promise<CallHandoff | null> {
  for (let waited = 0; waited < WAIT_MS && !readCallHandoff(threadId)?.left; waited += LOOK_MS) {
    await sleepWithSignal(LOOK_MS);
  }
  const handoff = readCallHandoff(threadId);
  diagnosticsLog.lifecycle("callWindow.handoff_joining", { threadId, left: handoff?.left ?? false });
  removeCallHandoff();
  return handoff;
}
