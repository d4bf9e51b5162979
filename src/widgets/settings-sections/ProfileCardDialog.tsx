/*
 * Shows the viewer's card in a dialog: a large QR code of the link with a logo, then avatar, name
 * and username, and the link buttons below. It holds no state; the owner decides when it is open
 * and supplies the data.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Dialog, DialogContent } from "@/shared/ui/Dialog";
import { ProfileLinkButtons } from "./ProfileLinkButtons";
import { ProfileQrCode } from "./ProfileQrCode";

interface ProfileCardDialogProps {
  isOpen: boolean;
  onClose: () => void;
  link: string;
  name: string;
  avatarUrl: string | null;
  /**
   * Null or an empty string leaves out the line with the @ sign.
   */
  username: string | null;
}

/** The code as large as it gets, to be held up to somebody's camera. */
export function ProfileCardDialog({
  isOpen,
  onClose,
  link,
  name,
  avatarUrl,
  username,
}: ProfileCardDialogProps) {
  const { t } = useI18n();
  // Just the change to closed is passed on, as opening is up to the owner through isOpen.
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent aria-label={t("Визитка")} className="justify-items-center gap-3 p-6 pt-10 text-center">
        <ProfileQrCode link={link} hasLogo className="w-full max-w-72" />
        <Avatar name={name} src={avatarUrl} size="xl" className="mt-2" />
        <div className="min-w-0 max-w-full">
          <p className="truncate font-semibold text-lg">
            <bdi>{name}</bdi>
          </p>
          {username && <p className="truncate text-muted-foreground">@{username}</p>}
        </div>
        <div className="flex flex-wrap justify-center gap-2">
          <ProfileLinkButtons link={link} name={name} shareLabel={t("Поделиться ссылкой")} />
        </div>
      </DialogContent>
    </Dialog>
  );
}
