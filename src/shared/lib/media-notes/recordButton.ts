import { readLocal, writeLocal } from "../storage/localStore";
import type { MediaNoteKind } from "./names";

const MODE_KEY = "composerRecordMode";
const CANCEL_PX = 90;
const LOCK_PX = 70;
const TAP_MS = 350;

export const MAX_RECORDING_SECONDS: Record<MediaNoteKind, number> = { voice: 300, videonote: 30 };

/** What the button records; a tap switches it. */
export const readRecordMode = (): MediaNoteKind =>
  readLocal(MODE_KEY) === "videonote" ? "videonote" : "voice";
export const writeRecordMode = (mode: MediaNoteKind) => void writeLocal(MODE_KEY, mode);

/** While the button is held, a drag to the left throws the recording away, one upwards lets the finger go. */
export const isCancelSwipe = (dx: number) => dx < -CANCEL_PX;
export const isLockSwipe = (dy: number) => dy < -LOCK_PX;
export const cancelSwipeProgress = (dx: number) => share(-dx / CANCEL_PX);
export const lockSwipeProgress = (dy: number) => share(-dy / LOCK_PX);
export const isShortPress = (ms: number) => ms < TAP_MS;

const share = (value: number) => Math.min(1, Math.max(0, value));
