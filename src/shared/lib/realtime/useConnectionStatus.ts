import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { useI18n } from "../i18n/useI18n";
import { isBrowserOffline, useIsOnline } from "../platform/useIsOnline";
import { queryKindOf } from "../query/queryKinds";
import { appToast } from "../toast";
import { resyncActivity } from "./resyncActivity";
import type { ClientState, SocketPublicApi } from "./socketApi";

export type ConnectionStatus = "online" | "weak" | "online_syncing" | "offline";

const WEAK_AFTER_MS = 5000;
/** A gateway with nothing behind it takes each connection, and closes it at once. */
const STEADY_AFTER_MS = 1000;

/** "recovering": the line is back after a weak time, and what was missed is still being loaded. */
type Line = "good" | "weak" | "recovering";

/** Tells the user about trouble that lasts, and when it is over. */
export function useConnectionStatus(socket: SocketPublicApi | null | undefined): ConnectionStatus {
  const { t } = useI18n();
  const client = useQueryClient();
  const isOnline = useIsOnline();
  const resyncs = useSyncExternalStore(resyncActivity.subscribe, resyncActivity.count);
  const [line, setLine] = useState<Line>("good");
  const weakTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const steadyTimer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const calm = () => {
    clearTimeout(weakTimer.current);
    weakTimer.current = undefined;
  };
  const worry = () => {
    weakTimer.current ??= setTimeout(() => {
      weakTimer.current = undefined;
      if (socket?.getState() !== "open" || isBrowserOffline()) setLine("weak");
    }, WEAK_AFTER_MS);
  };
  const finish = () => {
    setLine("good");
    appToast.success(t("Соединение восстановлено"));
  };
  const recover = () => {
    calm();
    if (line === "good") return;
    if (resyncActivity.count() > 0) {
      setLine("recovering");
      return;
    }
    finish();
    void client.invalidateQueries({ predicate: ({ queryKey }) => queryKindOf(queryKey).isList });
  };

  // A service on this machine answers without a network too, while everything else still waits for one.
  const onSteady = useEffectEvent(() => isOnline && recover());
  const onSocketState = useEffectEvent((state: ClientState) => {
    clearTimeout(steadyTimer.current);
    if (state === "open") steadyTimer.current = setTimeout(() => onSteady(), STEADY_AFTER_MS);
    if (state === "connecting") worry();
  });
  useEffect(() => {
    const unsubscribe = socket?.onStateChange((state) => onSocketState(state));
    return () => {
      unsubscribe?.();
      clearTimeout(steadyTimer.current);
      clearTimeout(weakTimer.current);
      weakTimer.current = undefined;
      setLine("good");
    };
  }, [socket]);

  const onNetwork = useEffectEvent((isBack: boolean) => (isBack ? recover() : worry()));
  useEffect(() => onNetwork(isOnline), [isOnline]);

  const onResyncs = useEffectEvent((running: number) => {
    const isConnected = socket?.getState() === "open" && weakTimer.current === undefined;
    if (running === 0 && line === "recovering" && isConnected) finish();
  });
  useEffect(() => onResyncs(resyncs), [resyncs]);

  if (!isOnline) return "offline";
  if (line === "weak") return "weak";
  return line === "recovering" || resyncs > 0 ? "online_syncing" : "online";
}
