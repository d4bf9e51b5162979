/*
 * Renders the share and copy buttons for a profile link as a fragment, so the caller's container
 * lays them out. The actions come from useProfileLinkSharing.
 */
import { Copy, Share2 } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { useProfileLinkSharing } from "./useProfileLinkSharing";

interface ProfileLinkButtonsProps {
  link: string;
  name: string;
  shareLabel: string;
}

/** Not every browser can hand a link to other applications; each can copy it. */
export function ProfileLinkButtons({ link, name, shareLabel }: ProfileLinkButtonsProps) {
  const { t } = useI18n();
  const { copy, share, canShare } = useProfileLinkSharing(link, name);
  // Where sharing isn't available, copying is the sole button and takes the default, more
  // prominent variant.
  return (
    <>
      {canShare && (
        <Button className="max-md:h-touch" onClick={() => void share()}>
          <Share2 />
          {shareLabel}
        </Button>
      )}
      <Button
        variant={canShare ? "secondary" : "default"}
        className="max-md:h-touch"
        onClick={() => void copy()}
      >
        <Copy />
        {t("Скопировать ссылку")}
      </Button>
    </>
  );
}
