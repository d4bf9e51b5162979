import { SendHorizontal } from "lucide-react";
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
      onClick={onSend}
      className={isEmphasized ? "shadow-popover" : undefined}
    >
      <SendHorizontal />
    </ComposerButton>
  );
}
