import { useEffect } from "react";
import { type OnboardingAnchor, useOnboardingAnchorsStore } from "@/entities/onboarding/anchors";

const isVisible = (element: Element) => {
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0;
};

/** The newest element of this name that can be seen. */
export function useOnboardingAnchor(key: OnboardingAnchor | undefined): HTMLElement | null {
  return useOnboardingAnchorsStore(({ anchors }) => {
    const elements = (key && anchors.get(key)) ?? [];
    const element = elements.findLast(isVisible);
    // A title is pressed with the button that it stands in.
    return element?.closest("button") ?? element ?? null;
  });
}

/** Looks again for what can be seen when something has changed its size, once for each frame. */
export function useOnboardingAnchorTracking(): void {
  const anchors = useOnboardingAnchorsStore((state) => state.anchors);
  useEffect(() => {
    if (anchors.size === 0) return;
    let frame = 0;
    const lookAgain = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(useOnboardingAnchorsStore.getState().bumpRevision);
    };
    const sizes = new ResizeObserver(lookAgain);
    for (const element of [...anchors.values()].flat()) sizes.observe(element);
    window.addEventListener("resize", lookAgain);
    return () => {
      cancelAnimationFrame(frame);
      sizes.disconnect();
      window.removeEventListener("resize", lookAgain);
    };
  }, [anchors]);
}
