/*
 * Shows an app's frame and lays covers over it for loading, failure and work in progress. One
 * reducer holds the state of loading; the frame's load event, a timer, a new revision, the end of
 * an operation and the retry button all report to it. Its count goes into the load key, which goes
 * into both the frame and its address, so each new try asks for a new address.
 */
import { TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useReducer, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { splitAddress } from "@/shared/lib/routes/appScreens";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppFrame } from "@/widgets/app-frame/AppFrame";
import { AgainButton, AppState, StateMark, WorkingRing } from "./AppState";
import type { BusyState } from "./busyState";
import { FIRST_LOADING, nextLoading } from "./loading";

/**
 * Runs only while there is an address to load, so the time an app takes to wake isn't counted.
 */
const LOAD_TIMEOUT_MS = 20_000;

interface AppFrameViewProps {
  /** Null while the app is not awake, or the viewer's token isn't there. */
  src: string | null;
  /**
   * Handed on to the frame; nothing here depends on it.
   */
  hasCookie: boolean;
  /**
   * Changes only the words on the loading cover, not the state of loading.
   */
  isWaking: boolean;
  /** What is being done to the app. */
  busy: BusyState | null;
  /** Another one whenever something about the app has changed. */
  revision: string;
  title: string;
  teamId: string;
  appId: string;
  avatar: ReactNode;
}

/** The page of an app, and what lies over it until it is there. */
export function AppFrameView({
  src,
  hasCookie,
  isWaking,
  busy,
  revision,
  avatar,
  ...app
}: AppFrameViewProps) {
  const { t } = useI18n();
  const [loading, tell] = useReducer(nextLoading, FIRST_LOADING);
  // Set once per mount. The count starts from the same state in each mount, so without this part a
  // later mount could repeat an earlier key.
  const [opening] = useState(() => Date.now().toString(36));
  const loadKey = `${opening}-${loading.count}`;
  // The timer depends on whether there is an address, not on which one, so swapping one address
  // for another doesn't start the time again.
  const hasAddress = src !== null;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each try has its own time
  useEffect(() => {
    if (loading.is !== "loading" || !hasAddress) return;
    // The third argument is what setTimeout passes to tell, so "timeout" is reported when the time
    // is up. Leaving the loading state or starting another try clears the timer first.
    const timer = setTimeout(tell, LOAD_TIMEOUT_MS, "timeout");
    return () => clearTimeout(timer);
  }, [loading.is, loading.count, hasAddress]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: for each change
  useEffect(() => tell("change"), [revision]);

  const isBusy = busy !== null;
  // Remembers the busy state of the last effect, because only the step from busy to idle should
  // reload. Mounting while idle doesn't, nor does going straight from one operation to another.
  const wasBusy = useRef(isBusy);
  useEffect(() => {
    if (wasBusy.current && !isBusy) tell("reload");
    wasBusy.current = isBusy;
  }, [isBusy]);

  // The frame is already there under the loading cover, only transparent, since it must load to
  // report "load". On failure it is taken out, and a retry puts in a new one. The busy cover comes
  // last and lets the page show through, as it may lie over a running app.
  return (
    <>
      {src && loading.is !== "failed" && (
        <AppFrame
          src={withReloadParam(src, loadKey)}
          loadKey={loadKey}
          hasCookie={hasCookie}
          title={app.title}
          teamId={app.teamId}
          installationId={app.appId}
          onLoad={() => tell("load")}
          className={mergeClassNames(
            "size-full border-0 transition-opacity duration-200",
            loading.is !== "ready" && "opacity-0",
          )}
        />
      )}
      {loading.is === "loading" && (
        <Cover>
          <AppState
            role="status"
            mark={<WorkingRing>{avatar}</WorkingRing>}
            title={isWaking ? t("Приложение просыпается…") : undefined}
          >
            {isWaking ? (
              t("Обычно это несколько секунд, иногда — до пяти минут. Приложение откроется само.")
            ) : (
              <span className="sr-only">{t("Загрузка приложения")}</span>
            )}
          </AppState>
        </Cover>
      )}
      {loading.is === "failed" && (
        <Cover>
          <AppState
            role="alert"
            mark={<StateMark icon={TriangleAlert} tone="alarm" />}
            title={t("Приложение не открылось")}
            action={<AgainButton onClick={() => tell("reload")} />}
          >
            {t("Сервер приложения не ответил. Возможно, контейнер ещё поднимается.")}
          </AppState>
        </Cover>
      )}
      {busy && (
        <Cover className="bg-card/85 backdrop-blur-[2px]">
          <AppState role="status" mark={<WorkingRing>{avatar}</WorkingRing>} title={busy.label}>
            {busy.hint}
          </AppState>
        </Cover>
      )}
    </>
  );
}

/**
 * Fills the nearest positioned ancestor, so whoever draws this view must provide one.
 */
const Cover = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={mergeClassNames("absolute inset-0 flex bg-card", className)}>{children}</div>
);

/** New to the browser's cache with each try. */
function withReloadParam(url: string, value: string): string {
  const { path, query, hash } = splitAddress(url);
  // Drops an earlier "r" so that tries don't pile up, but keeps names that merely begin with it,
  // such as "ref=1". With path "/a", query "x=1&r=old", hash "top" and value "k-2" the result is
  // "/a?x=1&r=k-2#top".
  const rest = query.split("&").filter((piece) => piece && !/^r(?:=|$)/.test(piece));
  return `${path}?${[...rest, `r=${value}`].join("&")}${hash && `#${hash}`}`;
}
