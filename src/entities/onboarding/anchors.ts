import { type RefCallback, useCallback } from "react";
import { create } from "zustand";

/** What the tour points at. */
export type OnboardingAnchor =
  | "create-button"
  | "group-chat-dialog"
  | "chat-invite-links"
  | "chat-header-title"
  | "stream-settings-form"
  | "create-thread-button"
  | "thread-title";

interface AnchorsState {
  /** In the order in which they appeared. */
  anchors: ReadonlyMap<OnboardingAnchor, readonly HTMLElement[]>;
  /** Raised when elements may have moved. */
  revision: number;
  register(key: OnboardingAnchor, element: HTMLElement): void;
  unregister(key: OnboardingAnchor, element: HTMLElement): void;
  bumpRevision(): void;
}

export const useOnboardingAnchorsStore = create<AnchorsState>()((set) => ({
  anchors: new Map(),
  revision: 0,
  register: (key, element) =>
    set(({ anchors }) => {
      const known = anchors.get(key) ?? [];
      return known.includes(element) ? {} : { anchors: new Map(anchors).set(key, [...known, element]) };
    }),
  unregister: (key, element) =>
    set(({ anchors }) => {
      const known = anchors.get(key);
      if (!known?.includes(element)) return {};
      const next = new Map(anchors);
      if (known.length === 1) next.delete(key);
      else
        next.set(
          key,
          known.filter((other) => other !== element),
        );
      return { anchors: next };
    }),
  bumpRevision: () => set(({ revision }) => ({ revision: revision + 1 })),
}));

/** For the element that a step of the tour is about. */
export function useOnboardingAnchorRef(key: OnboardingAnchor): RefCallback<HTMLElement> {
  return useCallback(
    (element) => {
      if (!element) return;
      const { register, unregister } = useOnboardingAnchorsStore.getState();
      register(key, element);
      return () => unregister(key, element);
    },
    [key],
  );
}
