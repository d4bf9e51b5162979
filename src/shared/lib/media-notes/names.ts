/** Recorded notes are ordinary files; only their names tell them from others. */
export function isVoiceFileName(name?: string | null): boolean {
  return name?.toLowerCase().startsWith("voice-") ?? false;
}

export function isVideoNoteFileName(name?: string | null): boolean {
  return name?.toLowerCase().startsWith("videonote-") ?? false;
}
