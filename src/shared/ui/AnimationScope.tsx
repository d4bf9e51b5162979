import { LazyMotion, MotionConfig } from "motion/react";
import type { ReactNode } from "react";
import { loadAfterStart } from "@/shared/lib/react/afterStart";

const features = loadAfterStart(() => import("./animationFeatures"));
const loadFeatures = () => features.load().then((module) => module.default);

/** Around screens with animated elements (`m.div`), so that only these load what animates them. */
export function AnimationScope({ children }: { children: ReactNode }) {
  return (
    <LazyMotion strict features={loadFeatures}>
      <MotionConfig reducedMotion="user">{children}</MotionConfig>
    </LazyMotion>
  );
}
