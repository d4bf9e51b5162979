import type { useCallShareKeys } from "@/entities/call-invites/queries";
import { InviteLinksList } from "@/features/invite-links/InviteLinksList";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shared/ui/Dialog";

interface CallShareDialogProps {
  /** Who is to get a link, because he couldn't be called. */
  outsider?: string;
  onClose: () => void;
  share: ReturnType<typeof useCallShareKeys>;
}

const ERRORS = {
  forbidden: "Нет прав менять ссылки на звонок",
  failed: "Не удалось изменить ссылки",
  "unknown-state": "Не удалось загрузить ссылки",
};

/** The links into a conversation's calls. */
export function CallShareDialog({ outsider, onClose, share }: CallShareDialogProps) {
  const { t } = useI18n();
  const { keys, errorKind, isLoading, isForbidden, isUnsupported, isMutating } = share;
  const isOffered = !isForbidden && !isUnsupported;
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t("Ссылка на звонок")}</DialogTitle>
          <DialogDescription>
            {!isOffered &&
              t(isForbidden ? "Нет прав делиться этим звонком" : "Этим звонком поделиться нельзя")}
            {isOffered &&
              outsider &&
              `${t("{{name}} не в этом чате, но может войти по ссылке.", { name: outsider })} `}
            {isOffered && t("По ней в звонок войдёт любой, даже без аккаунта. Переписку он не увидит.")}
          </DialogDescription>
        </DialogHeader>
        {errorKind && isOffered && (
          <p role="alert" className="flex items-center justify-between gap-2 text-destructive">
            {t(ERRORS[errorKind])}
            <Button variant="outline" size="sm" onClick={share.retry}>
              {t("Повторить")}
            </Button>
          </p>
        )}
        {isOffered && !isLoading && errorKind !== "unknown-state" && (
          <fieldset disabled={isMutating} className="min-w-0">
            <InviteLinksList
              links={keys}
              onGenerate={share.enable}
              onDelete={share.revoke}
              onCopy={(url) => void copyWithToast(url, t("Ссылка скопирована"))}
              generateLabel={t("Создать ссылку")}
            />
            {keys.length > 1 && (
              <Button variant="link" size="sm" className="px-0 text-destructive" onClick={share.disable}>
                {t("Отключить все ссылки")}
              </Button>
            )}
          </fieldset>
        )}
      </DialogContent>
    </Dialog>
  );
}
