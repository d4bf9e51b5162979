import { type FormEvent, useId, useState } from "react";
import { useNavigate } from "react-router";
import { appsErrorText } from "@/entities/apps/texts";
import { useCreateBridgeDialog } from "@/entities/bridges/mutations";
import { useBridgeDialogs } from "@/entities/bridges/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { bridgeDialogPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { Input } from "@/shared/ui/Input";

interface NewDialogProps {
  bridgeId: string;
  /** There every dialog is an app that is being built. */
  isBuilder: boolean;
  isOpen: boolean;
  onClose(): void;
}

/** Names a new dialog and leads to it. */
export function NewDialog({ bridgeId, isBuilder, isOpen, onClose }: NewDialogProps) {
  const { t } = useI18n();
  const fieldId = useId();
  const navigate = useNavigate();
  const [text, setText] = useState("");
  const title = text.trim();
  const { data: dialogs, refetch } = useBridgeDialogs(bridgeId);
  const { mutateAsync: create, isPending } = useCreateBridgeDialog(bridgeId);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!title || isPending) return;
    const known = new Set(dialogs?.map(({ id }) => id));
    const cameFrom = chosenPath();
    try {
      await create(title);
    } catch (error) {
      return void appToast.error(appsErrorText(error, t("Не удалось создать чат")));
    }
    setText("");
    onClose();
    // The answer doesn't name it, and others may bear the same title.
    const { data = [] } = await refetch({ cancelRefetch: false });
    const made = data.find((dialog) => !known.has(dialog.id) && dialog.title === title);
    if (made && chosenPath() === cameFrom) void navigate(bridgeDialogPath(bridgeId, made.id));
  };

  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        <form onSubmit={submit} className="flex flex-col gap-4">
          <DialogTitle>{isBuilder ? t("Новое приложение") : t("Новый диалог")}</DialogTitle>
          {isBuilder && (
            <DialogDescription>
              {t("Диалог с билдером: опишите идею — он соберёт приложение.")}
            </DialogDescription>
          )}
          <div className="flex flex-col gap-1.5">
            <label htmlFor={fieldId} className="text-muted-foreground text-xs">
              {t("Название")}
            </label>
            <Input
              id={fieldId}
              value={text}
              autoComplete="off"
              onChange={({ target }) => setText(target.value)}
            />
          </div>
          <DialogFooter>
            <Button variant="outline" onClick={onClose}>
              {t("Отмена")}
            </Button>
            <Button type="submit" disabled={!title || isPending}>
              {t("Создать")}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
