import { ClipboardPaste } from "lucide-react";
import { useEffect, useEffectEvent, useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { digitsOf } from "@/shared/lib/text/plainDigits";
import { Button } from "@/shared/ui/Button";
import type { CodeRequest, SignInError } from "./api";
import { BackButton } from "./BackButton";
import { codeSubtitle, codeTitle } from "./channelTexts";
import { OtpInput } from "./OtpInput";
import { StepHeading } from "./StepHeading";
import { useSystemCode } from "./useSystemCode";

interface CodeStepProps {
  phone: string;
  request: CodeRequest;
  code: string;
  submitting: boolean;
  error: SignInError | null;
  resendLeftSec: number;
  retryLeftSec: number;
  expired: boolean;
  attemptNonce: number;
  onCodeChange: (code: string) => void;
  onComplete: (code: string) => void;
  onResend: () => void;
  onBack: () => void;
}

export function CodeStep({
  phone,
  request: { requestId, codeLength, channel },
  code,
  submitting,
  error,
  resendLeftSec,
  retryLeftSec,
  expired,
  attemptNonce,
  onCodeChange,
  onComplete,
  onResend,
  onBack,
}: CodeStepProps) {
  const { t } = useI18n();
  const cells = useShake(attemptNonce);
  const title = codeTitle(channel);
  const problem = useProblemText(expired, error);

  const takeText = (text: string) => {
    const digits = digitsOf(text).slice(0, codeLength);
    if (digits) onCodeChange(digits);
  };
  useSystemCode(requestId, takeText);

  const pasteFromClipboard = () => navigator.clipboard.readText().then(takeText, () => {});
  const resendText = channel === "push" ? t("Не пришло? Отправить SMS") : t("Отправить снова");

  return (
    <>
      <StepHeading title={title} subtitle={codeSubtitle(channel, phone)} />
      <div ref={cells}>
        <OtpInput
          length={codeLength}
          value={code}
          onChange={onCodeChange}
          onComplete={onComplete}
          disabled={submitting || expired || error?.attemptsLeft === 0}
          invalid={error !== null && !expired}
          ariaLabel={title}
          describedBy={problem && "code-error"}
        />
      </div>
      <div className="mt-5 flex flex-col items-center gap-3">
        {problem && (
          <p id="code-error" role="alert" className="text-center text-destructive text-ui">
            {problem}
          </p>
        )}
        {!expired && "readText" in (navigator.clipboard ?? {}) && (
          <Button variant="secondary" className="max-md:h-touch" onClick={pasteFromClipboard}>
            <ClipboardPaste />
            {t("Вставить из буфера")}
          </Button>
        )}
        {retryLeftSec > 0 || resendLeftSec > 0 ? (
          <p className="text-muted-foreground text-ui tabular-nums">
            {retryLeftSec > 0
              ? t("Повторить можно через {{sec}} с", { sec: retryLeftSec })
              : t("Отправить снова через {{sec}} с", { sec: resendLeftSec })}
          </p>
        ) : (
          <Button variant="link" disabled={submitting} className="max-md:h-touch" onClick={onResend}>
            {resendText}
          </Button>
        )}
        {channel === "system_chat" && (
          <p className="text-balance text-center text-muted-foreground text-xs">
            {t("Телефона нет рядом? Отправьте код ещё раз, и он придёт по SMS")}
          </p>
        )}
        <BackButton onClick={onBack} />
      </div>
    </>
  );
}

function useProblemText(expired: boolean, error: SignInError | null): string | undefined {
  const { t } = useI18n();
  if (expired && !error) return t("Код истёк — запросите новый");
  if (error?.attemptsLeft === undefined) return error?.message;
  if (error.attemptsLeft === 0) return t("Попытки исчерпаны — запросите новый код");
  return t("{{message}}. Осталось попыток: {{attempts}}", {
    message: error.message,
    attempts: error.attemptsLeft,
  });
}

/** After a wrong code the cells say no. */
function useShake(attemptNonce: number) {
  const element = useRef<HTMLDivElement>(null);
  const prefersReducedMotion = usePrefersReducedMotion();
  const shake = useEffectEvent(() => {
    if (prefersReducedMotion) return;
    const steps = [0, -8, 8, -4, 4, 0].map((x) => ({ transform: `translateX(${x}px)` }));
    element.current?.animate?.(steps, 350);
  });
  useEffect(() => {
    if (attemptNonce > 0) shake();
  }, [attemptNonce]);
  return element;
}
