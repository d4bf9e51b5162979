import { useState } from "react";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { StagePerson } from "./people";

/** What the user looks at. */
export interface Watched {
  /** Whose camera he has made large. */
  pinnedId: string | null;
  /** Every screen of the call so far: the first that is still shown fills the stage. */
  screens: readonly string[];
}

/** Whoever shows his screen anew shows another one; a cut line brings the same one back. */
const screenOf = ({ id, picture }: StagePerson) => picture?.screen && (picture.screen.sid ?? id);

/** A new screen takes the place of what was large. The user's own only fills a stage without others. */
export function noticeScreens(watched: Watched, people: readonly StagePerson[]): Watched {
  const { pinnedId, screens } = watched;
  const fresh = people.filter((person) => {
    const screen = screenOf(person);
    return screen && !screens.includes(screen);
  });
  if (fresh.length === 0) return watched;
  const idsOf = (isOwn: boolean) =>
    fresh.filter(({ isSelf }) => isSelf === isOwn).flatMap((person) => screenOf(person) ?? []);
  const isCovered = fresh.some(({ id, isSelf }) => !isSelf || id === pinnedId);
  return {
    pinnedId: isCovered ? null : pinnedId,
    screens: [...idsOf(false), ...screens, ...idsOf(true)],
  };
}

/** The user chooses a person: the screen that is shown, else the camera. */
export function choosePicture(watched: Watched, people: readonly StagePerson[], id: string | null): Watched {
  const person = people.find((one) => one.id === id);
  const screen = person && screenOf(person);
  if (!screen) return { ...watched, pinnedId: id };
  return { pinnedId: null, screens: [screen, ...watched.screens.filter((other) => other !== screen)] };
}

/** Whose screen or camera fills the stage. */
export function largeOf({ pinnedId, screens }: Watched, people: readonly StagePerson[]): StagePerson | null {
  const pinned = people.find(({ id }) => id === pinnedId);
  if (pinned) return pinned;
  const shown = new Map(people.map((person) => [screenOf(person), person]));
  const first = screens.find((screen) => shown.has(screen));
  return (first && shown.get(first)) || null;
}

export function useLargePicture(people: readonly StagePerson[]) {
  const [watched, watch] = useState<Watched>({ pinnedId: null, screens: [] });
  const now = noticeScreens(watched, people);
  if (now !== watched) watch(now);
  const large = largeOf(now, people);
  return {
    large,
    isPinned: large !== null && large.id === now.pinnedId,
    /** Null: nobody's. */
    pin: useStableCallback((id: string | null) => watch(choosePicture(now, people, id))),
  };
}
