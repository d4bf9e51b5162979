/*
 * Shows the signed-in viewer with a menu of accounts, a way to sign out and a way to delete the
 * account. Signing out acts on the first click, while deletion goes through a confirmation dialog.
 * The page itself holds just whether that dialog is open; the progress and the error of the
 * deletion come from useDeleteAccount.
 */
import { ChevronDown, ChevronLeft } from "lucide-react";
import { useState } from "react";
import { useViewerStore } from "@/entities/users/viewerStore";
import { AccountSwitcherMenuItems } from "@/features/accounts/AccountSwitcherMenuItems";
import { useLogout } from "@/features/accounts/signOut";
import { useDeleteAccount } from "@/features/accounts/useDeleteAccount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useBackNavigation } from "@/shared/lib/routes/useBackNavigation";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/shared/ui/DropdownMenu";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

/** Who is signed in, and the ways out. */
export default function AccountPage() {
  const { t } = useI18n();
  const viewer = useViewerStore((state) => state.viewer);
  // The back button is drawn in the wide layout alone.
  const isMobile = useIsMobileLayout();
  const goBack = useBackNavigation();
  const logout = useLogout();
  const { deleteAccount, isDeleting, errorMessage } = useDeleteAccount();
  // Separate from isDeleting: the dialog is open before the deletion starts, and stays open after
  // one that failed.
  const [isAsking, setIsAsking] = useState(false);
  // The fallback covers a viewer that isn't there as well as one with an empty name, so the
  // heading and the avatar have a text either way.
  const name = viewer?.name || t("Аккаунт");

  return (
    <div className="mx-auto flex h-full max-w-90 flex-col items-center justify-center gap-3 px-4">
      {!isMobile && (
        <TooltipIconButton tooltip={t("Назад")} onClick={goBack} className="absolute top-2.5 left-rail">
          <ChevronLeft />
        </TooltipIconButton>
      )}
      <Avatar name={name} src={viewer?.avatar_url} size="2xl" />
      <h1 className="mb-4 font-semibold text-xl">{name}</h1>
      <DropdownMenu>
        <DropdownMenuTrigger render={<Button variant="outline" size="lg" className="w-full" />}>
          {t("Аккаунты")}
          <ChevronDown />
        </DropdownMenuTrigger>
        <DropdownMenuContent className="w-(--anchor-width)">
          <AccountSwitcherMenuItems />
        </DropdownMenuContent>
      </DropdownMenu>
      <Button variant="outline" size="lg" className="w-full" onClick={logout}>
        {t("Выйти из аккаунта")}
      </Button>
      <Button variant="ghost" size="lg" className="w-full text-destructive" onClick={() => setIsAsking(true)}>
        {t("Удалить аккаунт")}
      </Button>
      <ConfirmDialog
        isOpen={isAsking}
        title={t("Удалить аккаунт?")}
        confirmLabel={t("Удалить навсегда")}
        isConfirmLoading={isDeleting}
        errorMessage={errorMessage}
        onCancel={() => setIsAsking(false)}
        onConfirm={async () => {
          // Waits for the result before closing, so the dialog can show its loading state. On
          // "error" it stays open with errorMessage and the viewer can confirm again; any other
          // result closes it.
          if ((await deleteAccount()) !== "error") setIsAsking(false);
        }}
      />
    </div>
  );
}
