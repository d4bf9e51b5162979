import { useState } from "react";
import { deleteStream, migrateThreads } from "@/entities/streams/api";
import { ApiError } from "@/shared/lib/http/ApiError";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import type { StreamRequest } from "./removalRequests";

/** Whether the chats move into another stream first, or go with their own. */
type Mode = "migrate" | "purge";

interface Choice {
  mode: Mode;
  targetStreamId: string | null;
  targetStatusId: string | null;
  /** Typed by hand, so that nobody deletes chats by a slip. */
  confirmName: string;
}

export interface StreamRemovalReport extends StreamRequest {
  targetStreamId: string | null;
  migratedCount: number;
}

interface Flow extends StreamRequest, Choice {
  phase: "selecting" | "migrating" | "deleting";
  /** Null until the chats stand in the other stream. Then only the deletion is left to do. */
  migratedCount: number | null;
  error: string | null;
}

interface FlowOptions {
  hasTargets: (request: StreamRequest) => boolean;
  onSuccess: (report: StreamRemovalReport) => void;
  /** The chats have moved, and the user gave up on the deletion. */
  onPartialSuccess: (report: StreamRemovalReport) => void;
}

const UNCHOSEN = { targetStreamId: null, targetStatusId: null, confirmName: "" };

export function useDeleteStreamFlow({ hasTargets, onSuccess, onPartialSuccess }: FlowOptions) {
  const [flow, setFlow] = useState<Flow | null>(null);
  const isPending = flow !== null && flow.phase !== "selecting";
  const isLocked = isPending || (flow !== null && flow.migratedCount !== null);

  const choose = (choice: Partial<Choice>) => {
    if (flow && !isLocked) setFlow({ ...flow, ...choice, error: null });
  };

  async function run(begun: Flow): Promise<void> {
    let { migratedCount } = begun;
    const show = (news: Partial<Flow>) => setFlow({ ...begun, migratedCount, error: null, ...news });
    const { teamId, streamId, streamName, targetStreamId, targetStatusId } = begun;

    if (begun.mode === "migrate" && targetStreamId !== null && migratedCount === null) {
      show({ phase: "migrating" });
      try {
        const { partial, ...moved } = await migrateThreads(teamId, {
          filter: { stream_id: streamId },
          migrate_to: { stream_id: targetStreamId, status_id: targetStatusId },
        });
        if (partial) {
          const error = "Перенесены не все чаты — сервер команды не ответил. Повторите перенос.";
          return show({ phase: "selecting", error: translate(error) });
        }
        migratedCount = moved.migratedCount ?? 0;
      } catch (error) {
        const text = translate("Не удалось перенести чаты: {{error}}", { error: removalErrorText(error) });
        return show({ phase: "selecting", error: text });
      }
    }

    show({ phase: "deleting" });
    try {
      await deleteStream(teamId, streamId);
    } catch (error) {
      // Of an earlier try only the answer was lost.
      if (!(error instanceof ApiError && error.status === 404)) {
        const text = translate("Не удалось удалить команду: {{error}}", { error: removalErrorText(error) });
        return show({ phase: "selecting", error: text });
      }
    }
    setFlow(null);
    onSuccess({
      teamId,
      streamId,
      streamName,
      migratedCount: migratedCount ?? 0,
      targetStreamId: migratedCount === null ? null : targetStreamId,
    });
  }

  return {
    flow,
    isPending,
    isLocked,
    request: (request: StreamRequest) =>
      setFlow({
        ...request,
        ...UNCHOSEN,
        phase: "selecting",
        migratedCount: null,
        error: null,
        mode: hasTargets(request) ? "migrate" : "purge",
      }),
    setMode: (mode: Mode) => choose({ mode, confirmName: "" }),
    setTargetStream: (targetStreamId: string | null) => choose({ targetStreamId, targetStatusId: null }),
    setTargetStatus: (targetStatusId: string | null) => choose({ targetStatusId }),
    setConfirmName: (confirmName: string) => choose({ confirmName }),
    confirm() {
      if (flow && !isPending && isDecided(flow)) void run(flow);
    },
    close() {
      if (!flow || isPending) return;
      setFlow(null);
      const { migratedCount } = flow;
      if (migratedCount !== null) onPartialSuccess({ ...flow, migratedCount });
    },
  };
}

export type DeleteStreamFlow = ReturnType<typeof useDeleteStreamFlow>;

/** A stream without a name can't be confirmed by an empty field. */
export const isNameConfirmed = ({ streamName, confirmName }: Pick<Flow, "streamName" | "confirmName">) =>
  confirmName.trim() !== "" && confirmName.trim() === streamName.trim();

const isDecided = (flow: Flow) =>
  flow.migratedCount !== null ||
  (flow.mode === "purge" ? isNameConfirmed(flow) : flow.targetStreamId !== null);

const removalErrorText = (error: unknown) =>
  failureText(
    error,
    error instanceof ApiError
      ? translate("Ошибка {{status}}", { status: error.status })
      : translate("Неизвестная ошибка"),
  );
