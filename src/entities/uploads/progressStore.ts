import { create } from "zustand";
import type { UploadPhase } from "@/entities/messages/threadAdapter";

export interface UploadProgress {
  loaded: number;
  total: number;
  phase?: UploadPhase;
  /** A part of the files goes up in parts and can continue after a break. */
  resumable?: true;
}

interface UploadProgressState {
  byClientId: Record<string, UploadProgress>;
  report(
    clientId: string,
    loaded: number,
    total: number,
    extra?: { resumable?: boolean; phase?: UploadPhase },
  ): void;
  clear(clientId: string): void;
}

/** How far the files of each message are that is being sent. */
export const useUploadProgressStore = create<UploadProgressState>()((set) => ({
  byClientId: {},

  report: (clientId, loaded, total, { resumable, phase } = {}) =>
    set(({ byClientId }) => {
      const shown = byClientId[clientId];
      // A request that is repeated with a new token counts from its beginning again.
      const reached = shown?.total === total ? shown.loaded : 0;
      const next: UploadProgress = { loaded: Math.min(Math.max(loaded, reached), total), total };
      if (phase) next.phase = phase;
      if (resumable) next.resumable = true;
      // The bytes are told many times a second; rows show whole per cents.
      const looksTheSame =
        shown !== undefined &&
        percentOf(shown) === percentOf(next) &&
        shown.phase === next.phase &&
        shown.resumable === next.resumable;
      return looksTheSame ? {} : { byClientId: { ...byClientId, [clientId]: next } };
    }),

  clear: (clientId) =>
    set(({ byClientId }) => {
      if (!(clientId in byClientId)) return {};
      const { [clientId]: _, ...others } = byClientId;
      return { byClientId: others };
    }),
}));

export function useUploadProgress(clientId: string | null | undefined): UploadProgress | null {
  return useUploadProgressStore(({ byClientId }) => (clientId && byClientId[clientId]) || null);
}

const percentOf = ({ loaded, total }: UploadProgress) => (total ? Math.floor((loaded / total) * 100) : -1);
