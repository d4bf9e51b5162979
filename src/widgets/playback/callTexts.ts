import type { CallParticipant } from "@/entities/messages/callCard";
import type { CallTimelineEvent } from "@/features/playback/callTimeline";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";

/** "Звонок, 11 февраля". */
export const recordingTitle = (startedAt: number): string =>
  startedAt > 0 ? translate("Звонок, {{date}}", { date: formatBillingDate(startedAt) }) : translate("Звонок");

export const speakerName = (person: Pick<CallParticipant, "name"> | null | undefined): string =>
  person?.name || translate("call.participantFallback");

/** "25 минут", "1 ч 5 мин". */
export function callLength(seconds: number): string {
  if (seconds < 60) return translate("{{count}} секунда", { count: Math.max(1, Math.round(seconds)) });
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return translate("{{count}} минута", { count: minutes });
  return translate("{{hours}} ч {{minutes}} мин", { hours: Math.floor(minutes / 60), minutes: minutes % 60 });
}

const joinWithDot = (text: string, detail: string | null) => (detail ? `${text} · ${detail}` : text);

const PHONE_STATES: Record<string, string> = {
  dialing: "Набираем номер",
  ringing: "Телефон звонит",
  active: "Ответил по телефону",
  answered: "Ответил по телефону",
  ended: "Телефонный звонок завершён",
  failed: "Не удалось дозвониться",
  busy: "Телефон занят",
};

/** What happened, without who it happened to. */
export function callEventText(event: CallTimelineEvent): string {
  const t = translate;
  const hasStarted = "state" in event && event.state === "started";
  switch (event.type) {
    case "joined":
      return t("В звонке");
    case "left":
      return t("Вышел из звонка");
    case "microphone":
      return event.muted ? t("Микрофон выключен") : t("Микрофон включён");
    case "moderation":
      return event.action === "muted" ? t("Микрофон выключили") : t("Удалён из звонка");
    case "recording":
      if (event.kind === "video")
        return hasStarted ? t("Началась запись видео") : t("Запись видео остановлена");
      return hasStarted ? t("Началась запись") : t("Запись остановлена");
    case "transcription":
      return hasStarted ? t("Началась расшифровка") : t("Расшифровка остановлена");
    case "phone_state":
      return joinWithDot(t(PHONE_STATES[event.state] ?? "Телефон"), event.reason);
    case "dtmf":
      return joinWithDot(t("Набор в тоновом режиме"), event.digits);
    case "speech":
      return t("Говорит");
    case "ended":
      return t("Звонок завершён");
  }
}
