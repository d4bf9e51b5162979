import { create } from "zustand";
import type { CallCard } from "@/entities/messages/callCard";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { CallRecording } from "./callRecording";
import { holds } from "./intervals";
import { type MediaController, nextPlaybackRate, useThreadMediaPlayerStore } from "./mediaPlayerStore";
import { registerPlayer } from "./players";
import { isRecordedAt, playbackJumpTarget, type TimelineView } from "./recordingLookups";

/** The recording of one call, as its message stands in a conversation. */
export interface CallRecordingSession {
  key: string;
  threadId: string;
  messageId: string;
  teamId: string;
  streamId: string | null;
  card: CallCard;
}

export type PanelTarget = "timeline" | "transcript";

/** Counts the seconds of the call, whichever file plays. */
export interface CallMediaController extends MediaController {
  /** What it plays with: whoever shows the picture borrows it, and gives it back with `takeHome`. */
  picture: HTMLVideoElement;
  takeHome(): void;
}

interface RecordingPlayerState {
  session: CallRecordingSession | null;
  recording: CallRecording | null;
  /** In ms from the start of the call; -1 before anybody has chosen a place. */
  t: number;
  playing: boolean;
  buffering: boolean;
  /** Null: what suits the recording. */
  view: TimelineView | null;
  /** Whose words alone are played. */
  solo: string | null;
  panelOpen: boolean;
  /** What the panel is to show; each request has a higher number. */
  panelFocus: { target: PanelTarget; seq: number } | null;
  /** The panel moves along with what is heard. */
  follow: boolean;
  /** Asked to play before that was possible. */
  pendingPlay: boolean;

  controller: CallMediaController | null;
  rate: number;
  skipSilence: boolean;
}

interface RecordingPlayer extends RecordingPlayerState {
  open(session: CallRecordingSession, options?: { panel?: PanelTarget; at?: number; play?: boolean }): void;
  close(): void;
  setRecording(recording: CallRecording): void;
  attachController(controller: CallMediaController | null): void;
  reportTime(t: number): void;
  reportPlaying(playing: boolean): void;
  reportBuffering(buffering: boolean): void;
  play(): void;
  pause(): void;
  toggle(): void;
  seek(t: number, options?: { play?: boolean }): void;
  /** To the next phrase, or the one before. */
  step(direction: 1 | -1): void;
  cycleRate(): void;
  setView(view: TimelineView): void;
  toggleSkipSilence(): void;
  setSolo(personId: string | null): void;
  openPanel(target: PanelTarget): void;
  closePanel(): void;
  setFollow(follow: boolean): void;
}

const RECORDING_PLAYER_IDLE = {
  session: null,
  recording: null,
  t: -1,
  playing: false,
  buffering: false,
  view: null,
  solo: null,
  panelOpen: false,
  panelFocus: null,
  follow: true,
  pendingPlay: false,
} satisfies Partial<RecordingPlayerState>;

export const recordingSessionKey = (threadId: string, messageId: string) => `${threadId}:${messageId}`;

export const soloSpeakerIndex = (recording: CallRecording | null, personId: string | null): number =>
  recording && personId ? recording.people.findIndex(({ id }) => id === personId) : -1;

export const recordingStartPosition = ({ windows }: Pick<CallRecording, "windows">): number =>
  windows[0]?.[0] ?? 0;

/** The one recording of a call that is open in this window, wherever its message stands. */
export const useCallRecordingPlayerStore = create<RecordingPlayer>()((set, get) => {
  const playPending = () => {
    const { pendingPlay, controller, recording } = get();
    if (!pendingPlay || !controller || !recording) return;
    set({ pendingPlay: false });
    if (recording.hasMedia) controller.play();
  };
  const focusOn = (target: PanelTarget) => ({
    panelOpen: true,
    panelFocus: { target, seq: (get().panelFocus?.seq ?? 0) + 1 },
  });

  return {
    ...RECORDING_PLAYER_IDLE,
    controller: null,
    rate: 1,
    skipSilence: false,

    open(session, { panel, at, play = false } = {}) {
      const now = get();
      if (now.session?.key === session.key) {
        set({ session, ...(panel ? focusOn(panel) : {}) });
        if (at !== undefined) now.seek(at, { play });
        else if (play) now.play();
        return;
      }
      now.controller?.pause();
      useThreadMediaPlayerStore.getState().close();
      const { panelOpen, panelFocus } = now;
      set({
        ...RECORDING_PLAYER_IDLE,
        session,
        t: at ?? -1,
        pendingPlay: play,
        ...(panel ? focusOn(panel) : { panelOpen, panelFocus }),
      });
    },
    close() {
      get().controller?.pause();
      set(RECORDING_PLAYER_IDLE);
    },
    setRecording(recording) {
      set({ recording, ...(get().t < 0 ? { t: recordingStartPosition(recording) } : {}) });
      playPending();
    },
    attachController(controller) {
      set({ controller });
      playPending();
    },

    reportTime: (t) => set({ t }),
    reportPlaying: (playing) => set(playing ? { playing } : { playing, buffering: false }),
    reportBuffering: (buffering) => set({ buffering }),

    play() {
      const { controller, recording } = get();
      if (recording && !recording.hasMedia) return;
      set({ follow: true });
      if (controller && recording) controller.play();
      else set({ pendingPlay: true });
    },
    pause() {
      set({ pendingPlay: false });
      get().controller?.pause();
    },
    toggle() {
      const { playing, pendingPlay, play, pause } = get();
      if (playing || pendingPlay) pause();
      else play();
    },
    seek(wanted, { play = false } = {}) {
      const now = get();
      const t = Math.max(0, Math.min(wanted, now.recording?.duration ?? wanted));
      set({ t, follow: true });
      now.controller?.seek(t / 1000);
      if (play && !now.playing) now.play();
    },
    step(direction) {
      const { recording, t, solo, seek } = get();
      const target =
        recording && playbackJumpTarget(recording, t, direction, soloSpeakerIndex(recording, solo));
      if (target !== null) seek(target);
    },
    cycleRate() {
      const rate = nextPlaybackRate(get().rate);
      get().controller?.setRate(rate);
      set({ rate });
    },
    setView: (view) => set({ view }),
    toggleSkipSilence: () => set({ skipSilence: !get().skipSilence }),
    setSolo(solo) {
      set({ solo });
      const { recording, t, seek } = get();
      const speech = recording?.speechBy[soloSpeakerIndex(recording, solo)];
      if (!recording || !speech || holds(speech, t)) return;
      const later = speech.map(([start]) => start).filter((start) => start > t);
      const next = later.find((start) => isRecordedAt(recording, start)) ?? later[0];
      if (next !== undefined) seek(next);
    },
    openPanel: (target) => set(focusOn(target)),
    closePanel: () => set({ panelOpen: false }),
    setFollow: (follow) => set({ follow }),
  };
});

// A voice message or a round video silences the call; the other way round `open` does it.
useThreadMediaPlayerStore.subscribe(({ track }, before) => {
  if (track && track !== before.track) useCallRecordingPlayerStore.getState().close();
});

registerPlayer({
  pause() {
    const { playing, pause } = useCallRecordingPlayerStore.getState();
    if (!playing) return null;
    pause();
    return () => useCallRecordingPlayerStore.getState().play();
  },
  forget(messageIds) {
    const { session, close } = useCallRecordingPlayerStore.getState();
    if (session && messageIds.includes(session.messageId)) close();
  },
});

registerResetStep(() => useCallRecordingPlayerStore.getState().close());
