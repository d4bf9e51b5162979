import { useMemo } from "react";
import { type CallDomain, participantIdFromIdentity } from "./identities";
import { type RoomPicture, usePictureStore } from "./pictureStore";

/** Everybody in the media room, with the tracks to attach to a video element. */
export interface CallPicture extends Omit<RoomPicture, "identity"> {
  participantId: string;
}

/** Of these only the ones that have changed are new objects. */
export function useCallPictures(domain: CallDomain): CallPicture[] {
  const pictures = usePictureStore((state) => state.pictures);
  const toCallPicture = useMemo(() => {
    const known = new WeakMap<RoomPicture, CallPicture>();
    return (picture: RoomPicture): CallPicture => {
      const { identity, ...seen } = picture;
      const made = known.get(picture) ?? {
        participantId: participantIdFromIdentity(domain, identity),
        ...seen,
      };
      known.set(picture, made);
      return made;
    };
  }, [domain]);
  return useMemo(() => pictures.map(toCallPicture), [pictures, toCallPicture]);
}

/** The browser waits for a click before it plays sound; `callMedia.startSound` goes into that click. */
export const useIsSoundBlocked = (): boolean => usePictureStore((state) => state.isSoundBlocked);
