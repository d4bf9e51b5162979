/*
 * Shows the viewer's username as a button that opens the dialog for changing it, with a copy
 * button beside it once there is one. The data and the saving come from useOwnUsername; only
 * whether the dialog is open is kept here. The username is held without its "@", which is added
 * for display and copying.
 */
import { Pencil } from "lucide-react";
import { useState } from "react";
import { useOwnUsername } from "@/entities/users/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CopyValueButton } from "@/shared/ui/CopyValueButton";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { UsernameDialog } from "./UsernameDialog";

/** Nothing where the service offers no usernames. */
export function UsernameField() {
  const { t } = useI18n();
  // save goes to the dialog as it is. The dialog waits for its promise and shows a rejection as
  // text, so save must not swallow errors.
  const { username, isSupported, isLoading, save, isSaving } = useOwnUsername();
  const [isOpen, setIsOpen] = useState(false);
  // Support may be unknown until loading ends: a placeholder stands here meanwhile, and false,
  // which React draws as nothing, afterwards.
  if (!isSupported) return isLoading && <SkeletonLine className="w-28" lineClassName="h-8" />;

  return (
    <div data-settings-row="Username" className="flex w-fit items-center rounded-lg">
      <button
        type="button"
        aria-label={username ? t("Изменить username") : t("Добавить username")}
        aria-description={username ? `@${username}` : undefined}
        onClick={() => setIsOpen(true)}
        className="-ml-1.5 flex h-8 min-w-0 items-center gap-2 rounded-lg px-1.5 text-muted-foreground text-sm outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring max-md:h-touch"
      >
        <span className="truncate">{username ? `@${username}` : t("Добавить username")}</span>
        <Pencil aria-hidden className="size-3.5" />
      </button>
      {username && (
        <CopyValueButton
          value={`@${username}`}
          label={t("Скопировать username")}
          size="sm"
          className="ml-1 max-md:size-touch"
        />
      )}
      <UsernameDialog
        isOpen={isOpen}
        current={username ?? null}
        isSaving={isSaving}
        onSave={save}
        onClose={() => setIsOpen(false)}
      />
    </div>
  );
}
