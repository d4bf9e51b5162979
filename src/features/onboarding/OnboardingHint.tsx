import { Tooltip } from "@base-ui/react/tooltip";
import { useLayoutEffect } from "react";
import {
  ONBOARDING_STEP_COUNT,
  type OnboardingStep,
  onboardingStepNumber,
} from "@/entities/onboarding/steps";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import "./onboarding.css";

interface OnboardingHintProps {
  step: OnboardingStep;
  anchorElement: HTMLElement;
  title: string;
  text: string;
  highlight: boolean;
  onSkip: () => void;
}

/**
 * Says at an element what to do there. The kit's tooltip, unlike its popover, leaves the focus where it is: people
 * type and click meanwhile.
 */
export function OnboardingHint({ step, anchorElement, title, text, highlight, onSkip }: OnboardingHintProps) {
  const { t } = useI18n();
  useOnboardingTargetHighlight(anchorElement, highlight);
  const current = onboardingStepNumber(step);
  return (
    <Tooltip.Root
      open
      onOpenChange={(_, details) => {
        // The hint's own button closes it; Escape is for what lies under it.
        details.cancel();
        details.allowPropagation();
      }}
    >
      {/* For screen readers an open dialog hides what is beside it. */}
      <Tooltip.Portal
        container={anchorElement.closest<HTMLElement>("[data-slot=dialog-content]") ?? undefined}
      >
        <Tooltip.Positioner
          anchor={anchorElement}
          positionMethod="fixed"
          // A dialog leaves no room below.
          side={highlight ? "bottom" : "inline-end"}
          align="start"
          sideOffset={10}
          collisionPadding={12}
          arrowPadding={16}
          className="isolate z-drawer transition-opacity data-anchor-hidden:pointer-events-none data-anchor-hidden:opacity-0"
        >
          <Tooltip.Popup
            role="status"
            className="onboarding-hint w-70 rounded-xl border bg-popover p-3.5 text-popover-foreground text-sm shadow-popover"
          >
            <Tooltip.Arrow className="onboarding-arrow size-2.5 border-s border-t bg-popover" />
            <div className="flex items-center justify-between text-muted-foreground text-xs">
              {t("Шаг {{current}} из {{total}}", { current, total: ONBOARDING_STEP_COUNT })}
              <div aria-hidden className="flex gap-1">
                {Array.from({ length: ONBOARDING_STEP_COUNT }, (_, index) => (
                  <span
                    // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
                    key={index}
                    data-testid="onboarding-dot"
                    data-state={onboardingDotState(index, current)}
                    className="size-1.5 rounded-full bg-primary data-[state=done]:opacity-45 data-[state=todo]:bg-foreground/15"
                  />
                ))}
              </div>
            </div>
            <p className="mt-2 font-semibold">{title}</p>
            <p className="mt-0.5 text-muted-foreground">{text}</p>
            <Button variant="ghost" size="sm" onClick={onSkip} className="-ms-2.5 mt-2 text-muted-foreground">
              {t("Пропустить")}
            </Button>
          </Tooltip.Popup>
        </Tooltip.Positioner>
      </Tooltip.Portal>
    </Tooltip.Root>
  );
}

/** `index` counts from 0, `current` from 1. */
function onboardingDotState(index: number, current: number): "done" | "active" | "todo" {
  if (index + 1 === current) return "active";
  return index + 1 < current ? "done" : "todo";
}

function useOnboardingTargetHighlight(element: HTMLElement, isOn: boolean): void {
  useLayoutEffect(() => {
    if (!isOn) return;
    element.setAttribute("data-onboarding-target", "");
    return () => element.removeAttribute("data-onboarding-target");
  }, [element, isOn]);
}
