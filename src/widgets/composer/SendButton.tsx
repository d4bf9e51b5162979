import { SendHorizontal } from "lucide-react";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ComposerButton } from "./ComposerButton";

interface SendButtonProps {
  onSend: () => void;
  disabled?: boolean;
  /** The message goes further than usual. */
  isEmphasized?: boolean;
}

export function SendButton({ onSend, disabled = false, isEmphasized }: SendButtonProps) {
  const { t } = useI18n();
  return (
    <ComposerButton
      isFilled
      tooltip={t("Отправить сообщение")}
      aria-disabled={disabled}
      onClick={(event) => {
        onSend();
        ignoreSecondPress(event);
      }}
      className={mergeClassNames("aria-disabled:opacity-45", isEmphasized && "shadow-popover")}
    >
      <SendHorizontal />
    </ComposerButton>
  );
}
