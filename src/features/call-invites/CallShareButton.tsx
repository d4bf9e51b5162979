import { Link2 } from "lucide-react";
import { useState } from "react";
import { useCallShareKeys } from "@/entities/call-invites/queries";
import { type CallConversation, callPlaceOf } from "@/features/call-session/callSession";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { CallShareDialog } from "./CallShareDialog";

/** Gives out links that let anybody into the conversation's calls. */
export function CallShareButton({ place }: { place: CallConversation }) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const share = useCallShareKeys({ ...callPlaceOf(place), enabled: isOpen });
  // Seen when it was opened the first time.
  if (!isOpen && (share.isUnsupported || share.isForbidden)) return null;
  return (
    <>
      <TooltipIconButton
        tooltip={t("Поделиться звонком")}
        variant="outline"
        className="rounded-full"
        onClick={() => setOpen(true)}
      >
        <Link2 />
      </TooltipIconButton>
      {isOpen && <CallShareDialog open onOpenChange={setOpen} share={share} />}
    </>
  );
}
