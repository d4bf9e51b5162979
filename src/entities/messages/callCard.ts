export interface CallCardParticipant {
  id: string;
  name: string;
  avatarUrl: string | null;
  kind: "user" | "guest" | "phone" | "agent" | null;
}

export interface CallCardFile {
  fileId: string;
  /** Only a stored file can be opened. */
  attachmentId: string | null;
  kind: "audio" | "video" | "transcript" | "timeline";
  status: "recording" | "uploading" | "stored" | "failed";
  startedAt: number | null;
  durationMs: number | null;
}

export interface CallCard {
  callId: string;
  source: "bridge" | "platform";
  isActive: boolean;
  startedAt: number | null;
  endedAt: number | null;
  durationSec: number | null;
  startedBy: CallCardParticipant | null;
  endedBy: CallCardParticipant | null;
  endReason: string | null;
  participants: CallCardParticipant[];
  files: CallCardFile[];
  direction: "incoming" | "outgoing" | null;
}
