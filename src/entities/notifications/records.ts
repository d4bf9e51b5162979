import { asFilledText } from "@/shared/lib/wire/fields";

/** Which new messages notify the user, as the service writes it. */
export type NotificationMode = "ALL" | "PARTICIPATING" | "MENTIONS";
/** The same for screens. */
export type NotificationLevel = "all" | "participating" | "mentions";

const LEVELS: Readonly<Record<NotificationMode, NotificationLevel>> = {
  ALL: "all",
  PARTICIPATING: "participating",
  MENTIONS: "mentions",
};

const MODES: Readonly<Record<NotificationLevel, NotificationMode>> = {
  all: "ALL",
  participating: "PARTICIPATING",
  mentions: "MENTIONS",
};

export function isNotificationMode(value: unknown): value is NotificationMode {
  return value === "ALL" || value === "PARTICIPATING" || value === "MENTIONS";
}

export function notificationModeFromWire(value: unknown): NotificationLevel {
  return isNotificationMode(value) ? LEVELS[value] : "all";
}

export function notificationModeToWire(level: NotificationLevel): NotificationMode {
  return MODES[level];
}

/** A chat without a mode of its own follows its stream. */
export function effectiveNotificationMode(own: unknown, inherited: unknown): NotificationMode {
  return [own, inherited].find(isNotificationMode) ?? "ALL";
}

/** `isMention` also when everybody is mentioned. */
export function shouldAlertForMessage({
  type,
  isMention,
  isReplyToViewer,
  isMuted,
}: {
  /** The mode in effect. */
  type: NotificationMode | null;
  isMention: boolean;
  isReplyToViewer: boolean;
  isMuted: boolean;
}): boolean {
  return !isMuted && (type !== "MENTIONS" || isMention || isReplyToViewer);
}

const MENTION_REASONS = [
  "TEXT",
  "REPLY",
  "THREAD_RESPONSIBLE",
  "THREAD_USER_ADDED",
  "THREAD_USER_REMOVED",
] as const;

export type MentionReason = (typeof MENTION_REASONS)[number];

/** A reason that this client doesn't know yet still is a mention. */
export function normalizeMentionReason(value: unknown): MentionReason | null {
  const text = asFilledText(value)?.toUpperCase();
  return text ? (MENTION_REASONS.find((reason) => reason === text) ?? "TEXT") : null;
}

/** The viewer was made responsible, added or removed. */
export function isRosterMentionReason(reason: MentionReason | null | undefined): boolean {
  return (
    reason === "THREAD_RESPONSIBLE" || reason === "THREAD_USER_ADDED" || reason === "THREAD_USER_REMOVED"
  );
}
