/*
 * Decides whether a message sound is due and hands its renderer and level to the player. A sound
 * held back by the first two checks leaves the guard untouched.
 */
import { type NotificationSound, renderNotificationSound } from "./renderNotificationSound";
import { sendSoundPref } from "./soundPreferences";
import { playSynthesizedSound } from "./synthesizedSound";

const NOTIFICATION_SOUND_REPEAT_GUARD_MS = 350;

const GAIN: Record<NotificationSound, number> = { sent: 0.7, received: 0.9 };

const lastPlayed = new Map<NotificationSound, number>();

/** The sound of a message, for somebody who is looking at the page unless told otherwise. */
export function playNotificationSound(
  kind: NotificationSound,
  { evenInBackground = false }: { evenInBackground?: boolean } = {},
): void {
  if (kind === "sent" && !sendSoundPref.read()) return;
  if (!evenInBackground && (document.hidden || !document.hasFocus())) return;
  const now = performance.now();
  // Counted per kind: a second "received" after 200 ms is dropped, a "sent" is not. -Infinity lets
  // the first one pass.
  if (now - (lastPlayed.get(kind) ?? -Infinity) < NOTIFICATION_SOUND_REPEAT_GUARD_MS) return;
  lastPlayed.set(kind, now);
  void playSynthesizedSound(kind, (rate) => renderNotificationSound(kind, rate), GAIN[kind], {
    timely: true,
  });
}
