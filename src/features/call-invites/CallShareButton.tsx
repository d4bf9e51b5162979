import { Link2 } from "lucide-react";
import { useCallShareKeys } from "@/entities/call-invites/queries";
import { type CallConversation, callPlaceOf } from "@/features/call-session/callSession";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { CallShareDialog } from "./CallShareDialog";

export interface CallSharing {
  /** Who couldn't be called, but may come by a link. */
  outsider?: string;
}

interface CallShareButtonProps {
  place: CallConversation;
  /** Null while the links aren't shown. */
  sharing: CallSharing | null;
  onShare: (sharing: CallSharing | null) => void;
}

/** Gives out links that let anybody into the conversation's calls. */
export function CallShareButton({ place, sharing, onShare }: CallShareButtonProps) {
  const { t } = useI18n();
  const isOpen = sharing !== null;
  const share = useCallShareKeys({ ...callPlaceOf(place), enabled: isOpen });
  // Seen when it was opened the first time.
  if (!isOpen && (share.isUnsupported || share.isForbidden)) return null;
  return (
    <>
      <TooltipIconButton
        tooltip={t("Поделиться звонком")}
        variant="outline"
        className="rounded-full"
        onClick={() => onShare({})}
      >
        <Link2 />
      </TooltipIconButton>
      {isOpen && <CallShareDialog {...sharing} onClose={() => onShare(null)} share={share} />}
    </>
  );
}
