import { X } from "lucide-react";
import {
  ONBOARDING_STEP_COUNT,
  type OnboardingStep,
  onboardingStepNumber,
} from "@/entities/onboarding/steps";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface OnboardingResumePillProps {
  step: OnboardingStep;
  onResume: () => void;
  onSkip: () => void;
}

/** Stands in for a hint whose element isn't on the screen. */
export function OnboardingResumePill({ step, onResume, onSkip }: OnboardingResumePillProps) {
  const { t } = useI18n();
  return (
    <div
      role="status"
      className="fixed start-[calc(var(--spacing-rail)+12px)] bottom-3 z-floating flex h-10 items-center gap-1 rounded-full border bg-popover ps-4 pe-1.5 text-popover-foreground text-ui shadow-popover max-md:hidden"
    >
      <span aria-hidden className="me-1.5 size-2 rounded-full bg-primary motion-safe:animate-pulse" />
      {t("Настройка {{current}} из {{total}}", {
        current: onboardingStepNumber(step),
        total: ONBOARDING_STEP_COUNT,
      })}
      <Button variant="ghost" size="sm" onClick={onResume} className="rounded-full text-primary">
        {t("Продолжить")}
      </Button>
      <TooltipIconButton
        tooltip={t("Пропустить настройку")}
        size="icon-sm"
        onClick={onSkip}
        className="rounded-full text-muted-foreground"
      >
        <X aria-hidden />
      </TooltipIconButton>
    </div>
  );
}
