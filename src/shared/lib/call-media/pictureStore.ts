import type { VideoTrack } from "livekit-client";
import { create } from "zustand";

/** What is to be seen of somebody in the media room. */
export interface RoomPicture {
  identity: string;
  isLocal: boolean;
  isSpeaking: boolean;
  /** Sound and picture arrive badly. */
  hasWeakLine: boolean;
  camera: VideoTrack | null;
  screen: VideoTrack | null;
}

interface PictureState {
  pictures: readonly RoomPicture[];
  /** The browser plays no sound before the user has clicked. */
  isSoundBlocked: boolean;
}

export const usePictureStore = create<PictureState>()(() => ({ pictures: [], isSoundBlocked: false }));

/** A picture that stays as it was stays the same object, so that nobody draws it again. */
export function showPictures(next: RoomPicture[]): void {
  const { pictures } = usePictureStore.getState();
  const known = new Map(pictures.map((picture) => [picture.identity, picture]));
  const kept = next.map((picture) => {
    const before = known.get(picture.identity);
    return before && isSame(before, picture) ? before : picture;
  });
  const isChanged = kept.length !== pictures.length || kept.some((picture, at) => picture !== pictures[at]);
  if (isChanged) usePictureStore.setState({ pictures: kept });
}

const isSame = (a: RoomPicture, b: RoomPicture) =>
  a.isLocal === b.isLocal &&
  a.isSpeaking === b.isSpeaking &&
  a.hasWeakLine === b.hasWeakLine &&
  a.camera === b.camera &&
  a.screen === b.screen;
