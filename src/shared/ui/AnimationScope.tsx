import { LazyMotion, MotionConfig } from "motion/react";
import type { ReactNode } from "react";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";

const loadFeatures = () =>
  importWithRetry(() => import("./animationFeatures")).then((module) => module.default);

/** Around screens with animated elements (`m.div`), so that only these load what animates them. */
export function AnimationScope({ children }: { children: ReactNode }) {
  return (
    <LazyMotion strict features={loadFeatures}>
      <MotionConfig reducedMotion="user">{children}</MotionConfig>
    </LazyMotion>
  );
}
