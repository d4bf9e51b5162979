import { SendHorizontal } from "lucide-react";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ComposerButton } from "./ComposerButton";

interface SendButtonProps {
  onSend: () => void;
  /** The message goes further than usual. */
  isEmphasized?: boolean;
}

export function SendButton({ onSend, isEmphasized }: SendButtonProps) {
  const { t } = useI18n();
  return (
    <ComposerButton
      isFilled
      tooltip={t("Отправить сообщение")}
      onClick={(event) => {
        onSend();
        ignoreSecondPress(event);
      }}
      className={isEmphasized ? "shadow-popover" : undefined}
    >
      <SendHorizontal />
    </ComposerButton>
  );
}
