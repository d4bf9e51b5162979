/*
 * Works out what the other side of a dialog is doing, and wraps the messages and the sending to
 * match. The turn is kept here by nextTurn, the phase in the thinking store under the dialog's
 * key. Topic events, a new last message, a timer and the viewer's own sending and stopping move
 * them, and `end` closes both at once. A phase alone is enough to show work; only for the builder
 * does an open turn make the answer awaited and give a way to stop it.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useReducer, useRef } from "react";
import { appsErrorText } from "@/entities/apps/texts";
import { useCancelBridgeDialog } from "@/entities/bridges/mutations";
import { useIsBuilderBridge } from "@/entities/bridges/queries";
import { useBridgeTopic } from "@/entities/bridges/realtime";
import { isThinkingPhaseFresh, unnamedPhase, useBridgeThinkingStore } from "@/entities/bridges/thinkingStore";
import { useTypingStore } from "@/entities/threads/typingStore";
import type { MessageActs, ThreadMessagesData, ThreadWork } from "@/features/conversation/threadData";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { translate } from "@/shared/lib/i18n/translate";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";
import { nextTurn } from "./turn";
import { useReveal } from "./useReveal";

/** A lost event must not keep the field closed for long. */
const LOOK_AGAIN_MS = 15_000;
const TYPING_EXPIRY_MS = 6000;

interface WorkInputs {
  bridgeId: string;
  dialogId: string;
  title: string;
  threadId: string;
  messages: ThreadMessagesData;
  act: MessageActs;
}

/** What the other side of an open dialog is doing: an app works on its answer, or somebody types. */
export function useWork({ bridgeId, dialogId, title, threadId, messages, act }: WorkInputs): {
  work: ThreadWork | null;
  messages: ThreadMessagesData;
  sendMessage: MessageActs["sendMessage"];
} {
  const key = outsideDialogKey(bridgeId, dialogId);
  const isBuilder = useIsBuilderBridge(bridgeId);
  const phase = useBridgeThinkingStore(({ phases }) => phases[key]);
  // A phase that is still fresh when the dialog opens counts as work already begun; nextTurn would
  // otherwise start from "over".
  const [turn, tell] = useReducer(nextTurn, phase, (phase) =>
    isThinkingPhaseFresh(phase) ? "running" : "over",
  );
  // Turn and phase go together: a phase left behind would keep `work` filled and the timer
  // running.
  const end = useStableCallback((news: "answered" | "cancelled" | "silent") => {
    tell(news);
    useBridgeThinkingStore.getState().clearPhase(key);
  });

  useEffect(() => {
    const { setActiveDialog } = useBridgeThinkingStore.getState();
    setActiveDialog(key);
    return () => setActiveDialog(null);
  }, [key]);

  const isTyping = useTypingStore(({ byThread }) => threadId in byThread);
  const { setTyping, clearTyping } = useTypingStore.getState();
  // Typing is taken back after 6 seconds, should the news that it stopped never come.
  useEffect(() => {
    if (!isTyping) return;
    const timer = setTimeout(clearTyping, TYPING_EXPIRY_MS, threadId);
    return () => clearTimeout(timer);
  }, [isTyping, threadId, clearTyping]);

  useBridgeTopic({
    bridgeId,
    onEvent({ kind, dialogKey, phaseText, reason }) {
      // The topic is the bridge's, so it tells of its other dialogs too.
      if (dialogKey !== key) return;
      if (kind === "thinking_started") {
        useBridgeThinkingStore.getState().setPhase(key, phaseText);
        tell("thinking");
      }
      // A mere pause leaves a running turn open, because the answer may still be being written;
      // only after a stop does it end the turn.
      if (kind === "thinking_stopped") tell(reason === "cancelled" ? "cancelled" : "paused");
      if (kind === "typing_started") setTyping(threadId, [{ user_id: key, user_name: title }]);
      if (kind === "typing_stopped" || kind === "message_added") clearTyping(threadId);
    },
  });

  const isUnderWay = turn !== "over" || phase !== undefined;
  const { list, reveal } = useReveal(messages.list);
  const last = messages.list.at(-1);
  // The viewer's own message and one that is still pending are no answer.
  const answer = last && last.authorId !== messages.viewerId && last.status !== "pending" ? last : null;
  const isLoaded = last !== undefined;
  const wasLoaded = useRef(false);
  const takeAnswer = useEffectEvent(() => {
    // Cards and code make no sense in part, and letters come whole.
    const isPlain = answer?.outside?.format !== "HTML" && !answer?.text.includes("```");
    if (answer && isPlain && isUnderWay && wasLoaded.current) reveal(answer);
    // An app may be at work on what is the last message when the dialog opens.
    if (answer && (wasLoaded.current || answer.createdAt > (phase?.updatedAt ?? 0))) end("answered");
    // Set last, because the checks above ask whether messages were there before this run. On the
    // first load nothing is revealed, and only a message newer than the phase ends the work: with
    // a phase of 1000, one created at 900 leaves it going and one at 1200 ends it.
    wasLoaded.current = isLoaded;
  });
  // Before the whole answer is painted.
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each answer
  useLayoutEffect(() => takeAnswer(), [answer?.id, isLoaded]);

  // Fetches what may have been missed, and gives up once the phase is no longer fresh.
  const lookAgain = useEffectEvent(() => {
    void act.catchUp();
    if (!isThinkingPhaseFresh(phase)) end("silent");
  });
  useEffect(() => {
    if (!isUnderWay) return;
    const timer = setInterval(lookAgain, LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isUnderWay]);

  const { mutate: cancel } = useCancelBridgeDialog(bridgeId, {
    // When nothing was cancelled, the turn is closed here. Otherwise it stays "stopping" until the
    // topic or an answer ends it.
    onSuccess: (isCancelled) => !isCancelled && end("cancelled"),
    onError(error) {
      tell("stopRefused");
      appToast.error(appsErrorText(error, translate("Не удалось отменить — попробуйте ещё раз")));
    },
  });
  const stop = useStableCallback(() => {
    tell("stop");
    cancel(dialogId);
  });

  const sendMessage = useStableCallback<
    Parameters<MessageActs["sendMessage"]>,
    ReturnType<MessageActs["sendMessage"]>
  >(async (params) => {
    // Other apps make themselves known by their thinking events, so sending to them opens no turn;
    // nor does a message with a type.
    if (!isBuilder || params.type) return act.sendMessage(params);
    // The builder may answer before the service does.
    tell("asked");
    useBridgeThinkingStore.getState().setPhase(key, null);
    try {
      return await act.sendMessage(params);
    } catch (error) {
      // No answer will come to a message that didn't go out. The error is thrown on for the caller
      // to handle.
      end("silent");
      throw error;
    }
  });

  const isAwaited = isBuilder && turn !== "over";
  const isStopping = turn === "stopping";
  const work = useMemo<ThreadWork | null>(() => {
    if (!phase && !isAwaited) return null;
    // Earlier phases come first and the current one last; a turn without a phase still shows one
    // unnamed phase.
    const phases = phase ? [...phase.earlier, phase.text] : [unnamedPhase()];
    return { phases, isAwaited, isStopping, ...(isAwaited && { stop }) };
  }, [phase, isAwaited, isStopping, stop]);
  return { work, messages: useSame({ ...messages, list }), sendMessage };
}
