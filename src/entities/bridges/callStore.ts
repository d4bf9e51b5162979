import { create } from "zustand";
import { outsideDialogKey, registerBridgeDialogThread } from "@/shared/lib/addresses/bridgeDialogs";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { exactId, id, oneOf, type Parsed, record } from "@/shared/lib/wire/record";

/** A call in a dialog rings, is taken or is over. */
type BridgeCallEvent = Parsed<typeof parseBridgeCallState>;
export const parseBridgeCallState = record({
  bridgeId: id("bridge_id"),
  dialogId: exactId("thread_id"),
  state: oneOf("ringing", "active", "ended")("state"),
  /** The thread of the workspace in which the call itself runs. */
  linkedThreadId: id("linked_thread_id").orNull,
});

interface BridgeCallState {
  state: "ringing" | "active";
  linkedThreadId: string | null;
}

type ByDialog<Value> = Readonly<Record<string, Value>>;

/** By `outsideDialogKey`. */
interface BridgeCalls {
  calls: ByDialog<BridgeCallState>;
  /** The threads outlive the call, so that the next one opens at once. */
  linkedThreads: ByDialog<string>;
}

interface BridgeCallsStore extends BridgeCalls {
  applyCallState(event: BridgeCallEvent): void;
  /** All calls there are. */
  applyCallSnapshot(events: readonly BridgeCallEvent[]): void;
  rememberLinkedThread(bridgeId: string, dialogId: string, threadId: string): void;
}

const NOTHING: BridgeCalls = { calls: {}, linkedThreads: {} };

export const useBridgeCallStore = create<BridgeCallsStore>()((set) => ({
  ...NOTHING,
  applyCallState(event) {
    register(event);
    set((state) => withCall(state, event));
  },
  applyCallSnapshot(events) {
    for (const event of events) register(event);
    set(({ linkedThreads }) =>
      events.filter(({ state }) => state !== "ended").reduce(withCall, { calls: {}, linkedThreads }),
    );
  },
  rememberLinkedThread(bridgeId, dialogId, threadId) {
    registerBridgeDialogThread(threadId, bridgeId);
    set((state) => withLinkedThread(state, outsideDialogKey(bridgeId, dialogId), threadId));
  },
}));

export const readLinkedThread = (bridgeId: string, dialogId: string): string | null =>
  useBridgeCallStore.getState().linkedThreads[outsideDialogKey(bridgeId, dialogId)] ?? null;

registerResetStep(() => useBridgeCallStore.setState(NOTHING));

/** Before anything asks for the thread: its path leads through the bridge. */
function register({ bridgeId, linkedThreadId }: BridgeCallEvent): void {
  if (linkedThreadId) registerBridgeDialogThread(linkedThreadId, bridgeId);
}

function withCall(before: BridgeCalls, event: BridgeCallEvent): BridgeCalls {
  const key = outsideDialogKey(event.bridgeId, event.dialogId);
  const state = event.linkedThreadId ? withLinkedThread(before, key, event.linkedThreadId) : before;
  const { [key]: known, ...others } = state.calls;
  if (event.state === "ended") return known ? { ...state, calls: others } : state;
  const next: BridgeCallState = {
    // Events overtake each other.
    state: known?.state === "active" ? "active" : event.state,
    linkedThreadId: event.linkedThreadId ?? known?.linkedThreadId ?? null,
  };
  const isSame = known?.state === next.state && known.linkedThreadId === next.linkedThreadId;
  return isSame ? state : { ...state, calls: { ...state.calls, [key]: next } };
}

const withLinkedThread = (state: BridgeCalls, key: string, threadId: string): BridgeCalls =>
  state.linkedThreads[key] === threadId
    ? state
    : { ...state, linkedThreads: { ...state.linkedThreads, [key]: threadId } };
