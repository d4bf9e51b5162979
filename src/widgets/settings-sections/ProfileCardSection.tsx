/*
 * Draws the profile as a card with two faces. The front holds the identity fields and the buttons
 * to turn the card or copy the link; the back holds a small QR code, which opens the large one in
 * a dialog, and the sharing buttons. Both faces stay mounted, so turning is a matter of the
 * isTurned flag, a CSS rotation and moving the focus. The link and the shown name are worked out
 * once here and shared by the faces and the dialog.
 */
import { Link, QrCode } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { useOwnUsername } from "@/entities/users/queries";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { buildProfileLink } from "@/shared/config/publicOrigin";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { IdentitySection } from "./IdentitySection";
import { ProfileCardDialog } from "./ProfileCardDialog";
import { ProfileLinkButtons } from "./ProfileLinkButtons";
import { ProfileQrCode } from "./ProfileQrCode";
import { UsernameField } from "./UsernameField";
import { useProfileLinkSharing } from "./useProfileLinkSharing";
import { useProfileSettings } from "./useProfileSettings";

/** Who the viewer is; on the back of the card, the way for others into a chat with him. */
export function ProfileCardSection() {
  const { t } = useI18n();
  const viewerId = useViewerUuid();
  // IdentitySection calls the same hook and handles loading and errors itself. Here the values are
  // used without those checks, hence the fallback name below.
  const { name, avatarUrl } = useProfileSettings();
  const { username } = useOwnUsername();
  const [isTurned, setIsTurned] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  // Empty until the viewer's id is known. An empty link disables both buttons on the front and
  // leaves the QR code off the back, so the card can't be turned or the dialog opened without one.
  const link = viewerId ? buildProfileLink(viewerId) : "";
  // Uses || rather than ??, so an empty name gets the fallback too.
  const shownName = name || t("Пользователь");
  const { copy } = useProfileLinkSharing(link, shownName);
  const turnButton = useRef<HTMLButtonElement>(null);
  const backButton = useRef<HTMLButtonElement>(null);

  // The button that was pressed is now behind the card.
  const turn = (toBack: boolean) => {
    setIsTurned(toBack);
    // An inert face can't take focus, and the target's face is inert until React has applied the
    // new state. Waiting for the next frame gives it time to do so. preventScroll keeps the page
    // from jumping while the card is still turning.
    requestAnimationFrame(() => (toBack ? backButton : turnButton).current?.focus({ preventScroll: true }));
  };

  // The back face is rotated by 180 degrees from the start. Turning the card adds another 180,
  // which makes 360, so its content faces the viewer unmirrored while the front is at 180 and
  // hidden.
  return (
    <section aria-label={t("Профиль")} data-settings-row={t("Визитка и QR-код")} className="rounded-2xl">
      <div className="perspective-[1600px]">
        <div
          className={mergeClassNames(
            "transform-3d grid transition-transform duration-700 ease-out",
            isTurned && "rotate-y-180",
          )}
        >
          <Face isHidden={isTurned}>
            <IdentitySection>
              <UsernameField />
            </IdentitySection>
            <div className="flex flex-wrap gap-2 max-md:*:grow">
              <Button
                ref={turnButton}
                variant="secondary"
                disabled={!link}
                className="max-md:h-touch"
                onClick={() => turn(true)}
              >
                <QrCode />
                {t("Моя визитка")}
              </Button>
              <Button
                variant="secondary"
                disabled={!link}
                className="max-md:h-touch"
                onClick={() => void copy()}
              >
                <Link />
                {t("Ссылка на профиль")}
              </Button>
            </div>
          </Face>
          <Face isHidden={!isTurned} className="rotate-y-180">
            <div className="flex items-center gap-5 max-md:flex-col max-md:text-center">
              {link && (
                <button
                  type="button"
                  aria-label={t("Открыть визитку")}
                  onClick={() => setIsOpen(true)}
                  className="shrink-0 rounded-xl outline-none focus-visible:focus-ring"
                >
                  <ProfileQrCode link={link} className="size-36" />
                </button>
              )}
              <div className="flex min-w-0 flex-col gap-3">
                <div>
                  <h3 className="font-semibold text-lg">{t("Визитка")}</h3>
                  <p className="text-muted-foreground text-sm">
                    {t("Покажите код — человек отсканирует его камерой и сразу откроет личный чат с вами")}
                  </p>
                </div>
                <div className="flex flex-wrap gap-2 max-md:justify-center">
                  <ProfileLinkButtons link={link} name={shownName} shareLabel={t("Поделиться")} />
                  <Button
                    ref={backButton}
                    variant="ghost"
                    className="max-md:h-touch"
                    onClick={() => turn(false)}
                  >
                    {t("Назад")}
                  </Button>
                </div>
              </div>
            </div>
          </Face>
        </div>
      </div>
      <ProfileCardDialog
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        link={link}
        name={shownName}
        avatarUrl={avatarUrl}
        username={username ?? null}
      />
    </section>
  );
}

/**
 * One side of the card. Both sides take the same grid cell, so they overlap and the cell is as
 * tall as the taller one; turning the card doesn't move the page below.
 */
function Face({
  isHidden,
  className,
  children,
}: {
  /**
   * Hiding the reverse side in CSS doesn't take its buttons out of the tab order; inert does, and
   * also keeps assistive technology away from it.
   */
  isHidden: boolean;
  className?: string;
  children: ReactNode;
}) {
  return (
    <div
      inert={isHidden}
      className={mergeClassNames(
        "backface-hidden col-start-1 row-start-1 flex min-w-0 flex-col justify-center gap-5 rounded-2xl bg-card p-6",
        className,
      )}
    >
      {children}
    </div>
  );
}
