import { Plus } from "lucide-react";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { openNewStreamChatDialog } from "@/features/new-thread/dialogStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

/** For a new chat in the stream. */
export function CreateThreadButton({ streamId }: { streamId: string }) {
  const { t } = useI18n();
  return (
    <TooltipIconButton
      ref={useOnboardingAnchorRef("create-thread-button")}
      tooltip={t("Создать")}
      aria-haspopup="dialog"
      onClick={() => openNewStreamChatDialog(streamId)}
      className="size-9 rounded-full text-muted-foreground hover:text-foreground"
    >
      <Plus aria-hidden className="size-5" />
    </TooltipIconButton>
  );
}
