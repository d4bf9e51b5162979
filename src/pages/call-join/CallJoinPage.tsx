import "@/locales/ruCalls";
import { Link2Off, PhoneOff } from "lucide-react";
import { useEffect, useState } from "react";
import { useNavigate, useParams } from "react-router";
import { joinCallAsGuest } from "@/entities/call-invites/api";
import { callEndTitle } from "@/features/call-session/callNotices";
import type { CallDisconnect } from "@/features/call-session/callSession";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import type { EntryChoice } from "@/widgets/call-stage/useOwnPreview";
import { GuestCall, type GuestPass } from "./GuestCall";
import { GuestForm } from "./GuestForm";
import { type CallLink, openCallLink } from "./openCallLink";

type Visit =
  | { is: "outside" }
  | { is: "over"; why?: CallDisconnect }
  | { is: "inside"; pass: GuestPass; choice: EntryChoice };

/** Where a link into a call leads: without an account to the call and nothing else. */
export default function CallJoinPage() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { key = "" } = useParams();
  const { link, askAgain } = useCallLink(key);
  const [visit, setVisit] = useState<Visit>({ is: "outside" });
  const [guestName, setGuestName] = useState("");
  const loginPath = `/login?next=${encodeURIComponent(`/call/${key}`)}`;

  const join = async (name: string, choice: EntryChoice, apiBase: string) => {
    setGuestName(name);
    try {
      const pass = await joinCallAsGuest(key, name, { apiBase: apiBase || undefined });
      setVisit({ is: "inside", pass, choice });
    } catch {
      appToast.error(t("call.join.error"));
    }
  };

  const comeBack = () => {
    setVisit({ is: "outside" });
    // The call may have ended for all meanwhile.
    askAgain();
  };

  if (link === "failed") {
    return <LoadErrorState className="h-dvh" title={t("callWindow.error.title")} onRetry={askAgain} />;
  }
  if (!link || link.is === "known") return null;
  if (link.is === "dead") {
    return (
      <EmptyState
        className="h-dvh"
        icon={Link2Off}
        title={t("Ссылка на звонок больше не действует")}
        action={
          <Button size="sm" variant="outline" onClick={() => void navigate("/login")}>
            {t("Войти")}
          </Button>
        }
      />
    );
  }
  if (visit.is === "inside") {
    return (
      <GuestCall
        {...visit}
        title={link.title || t("callWindow.title")}
        onOver={(why) => setVisit((now) => (now.is === "over" ? now : { is: "over", why }))}
        onRefused={() => setVisit({ is: "outside" })}
      />
    );
  }
  if (visit.is === "over") {
    return (
      <EmptyState
        className="h-dvh"
        icon={PhoneOff}
        title={callEndTitle(visit.why)}
        action={
          <Button size="sm" variant="outline" onClick={comeBack}>
            {t("Вернуться к звонку")}
          </Button>
        }
      />
    );
  }
  return (
    <GuestForm
      {...link}
      guestName={guestName}
      loginPath={loginPath}
      onJoin={(name, choice) => join(name, choice, link.apiBase)}
    />
  );
}

function useCallLink(key: string) {
  const [link, setLink] = useState<CallLink | "failed" | null>(null);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew
  useEffect(() => {
    const leaving = new AbortController();
    const show = (next: CallLink | "failed") => {
      if (leaving.signal.aborted) return;
      setLink(next);
      if (next !== "failed" && next.is === "known") location.replace(next.url);
    };
    setLink(null);
    openCallLink(key, leaving.signal).then(show, () => show("failed"));
    return () => leaving.abort();
  }, [key, attempt]);
  return { link, askAgain: () => setAttempt(attempt + 1) };
}
