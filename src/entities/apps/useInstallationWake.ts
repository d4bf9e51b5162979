import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useReducer, useRef, useState } from "react";
import { offers } from "@/shared/config/contours";
import { ApiError } from "@/shared/lib/http/ApiError";
import { wakeInstallation } from "./api";
import { installedAppsCache } from "./cache";
import { noteReady, useInstallationWakeStore, wakeOutcome } from "./wakeStore";

export const WAKE_SLOW_AFTER_MS = 6 * 60_000;
const ASK_AGAIN_MS = 5000;

type WakeStatus = "idle" | "checking" | "waking" | "awake" | "slow" | "failed" | "stopped" | "error";

export interface InstallationWake {
  status: WakeStatus;
  /** With "error" only. */
  error: unknown;
  retry(): void;
}

interface Attempt {
  key: string;
  status: "checking" | "waking" | "awake" | "stopped" | "error";
  error?: unknown;
  startedAt: number;
}

/** A service without that operation has no sleeping apps. */
function classifyWakeError(error: unknown): "stopped" | "awake" | "error" {
  if (!(error instanceof ApiError)) return "error";
  const { status, errorCode } = error;
  if (status === 409 && errorCode === "INSTALLATION_STOPPED") return "stopped";
  return status === 404 && errorCode !== "INSTALLATION_NOT_FOUND" ? "awake" : "error";
}

const isTransientWakeError = (error: unknown) => !(error instanceof ApiError) || error.status >= 500;

/** Sees to it that an app runs before it is shown. Another `openKey` asks anew. */
export function useInstallationWake(
  teamId: string | null,
  id: string,
  { enabled = true, openKey = "" }: { enabled?: boolean; openKey?: string } = {},
): InstallationWake {
  const client = useQueryClient();
  const [tries, retry] = useReducer((tries: number) => tries + 1, 0);
  const [latest, setLatest] = useState<Attempt | null>(null);
  const [slowKey, setSlowKey] = useState<string | null>(null);
  const key = enabled && teamId && id ? [id, openKey, tries].join("|") : null;
  const attempt = latest?.key === key ? latest : null;

  const outcome = useInstallationWakeStore((state) =>
    attempt?.status === "waking" ? wakeOutcome(state, id, attempt.startedAt) : null,
  );
  const isSlow = outcome === "waking" && slowKey === key;
  const status = isSlow ? "slow" : (outcome ?? attempt?.status ?? (key === null ? "idle" : "checking"));
  const isWaiting = outcome === "waking";

  const settle = (status: Attempt["status"], error?: unknown) =>
    setLatest((attempt) => (attempt && attempt.key === key ? { ...attempt, status, error } : attempt));

  const ask = useEffectEvent(async (signal: AbortSignal, isFirst: boolean) => {
    try {
      const state = await wakeInstallation(teamId ?? "", id, { signal });
      if (signal.aborted) return;
      if (state === "AWAKE") noteReady(id);
      if (isFirst || state === "AWAKE") settle(state === "AWAKE" ? "awake" : "waking");
    } catch (error) {
      if (signal.aborted) return;
      const kind = classifyWakeError(error);
      if (!isFirst && kind === "error" && isTransientWakeError(error)) return;
      if (kind === "stopped") installedAppsCache.refetchInstalledSoon(client);
      settle(kind, kind === "error" ? error : undefined);
    }
  });

  const joins = useInstallationWakeStore((state) => state.joins);
  const heardJoins = useRef(joins);
  useEffect(() => {
    if (key === null) return;
    const asking = new AbortController();
    heardJoins.current = useInstallationWakeStore.getState().joins;
    setLatest({ key, status: "checking", startedAt: Date.now() });
    void ask(asking.signal, true);
    return () => asking.abort();
  }, [key]);

  // What comes later, like a failure of the app, no longer concerns this opening.
  const keepAwake = useEffectEvent(() => settle("awake"));
  useEffect(() => {
    if (outcome === "awake") keepAwake();
  }, [outcome]);

  const startedAt = attempt?.startedAt ?? 0;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setSlowKey(key), startedAt + WAKE_SLOW_AFTER_MS - Date.now());
    return () => clearTimeout(timer);
  }, [isWaiting, key, startedAt]);

  // The answer may have been told while nobody was listening.
  useEffect(() => {
    if (!isWaiting || joins === heardJoins.current) return;
    heardJoins.current = joins;
    const asking = new AbortController();
    void ask(asking.signal, false);
    return () => asking.abort();
  }, [isWaiting, joins]);

  // Where no events of apps are told, only asking tells when it is awake.
  useEffect(() => {
    if (!isWaiting || offers("apps")) return;
    const asking = new AbortController();
    const timer = setInterval(() => void ask(asking.signal, false), ASK_AGAIN_MS);
    return () => {
      clearInterval(timer);
      asking.abort();
    };
  }, [isWaiting]);

  return { status, error: status === "error" ? attempt?.error : null, retry };
}
