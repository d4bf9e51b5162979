import { type FormEvent, useId, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { DestructiveConfirmDialog } from "@/shared/ui/dialogs/DestructiveConfirmDialog";
import { Input } from "@/shared/ui/Input";
import type { FolderDialogRequest } from "./folderDialogRequests";
import { MAX_FOLDER_NAME, useFolderMutations } from "./useFolderMutations";

interface FolderDialogsProps {
  /** Stays while it closes. */
  request: FolderDialogRequest;
  isOpen: boolean;
  onClose(): void;
}

/** Creates, names and deletes the folders of a workspace. */
export default function FolderDialogs({ request, isOpen, onClose }: FolderDialogsProps) {
  const { t } = useI18n();
  const { createFolder, renameFolder, deleteFolder } = useFolderMutations(request.teamId);

  if (request.mode === "delete") {
    return (
      <DestructiveConfirmDialog
        open={isOpen}
        title={t("Удалить папку")}
        description={t("Команды и чаты останутся — исчезнет только группировка")}
        confirmLabel={t("Удалить папку")}
        finalFocus={() => findChip(request.folderId) ?? findChip("") ?? true}
        onConfirm={() => {
          deleteFolder(request.folderId);
          onClose();
        }}
        onClose={onClose}
      />
    );
  }
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        <FolderNameForm
          title={request.mode === "create" ? t("Новая папка") : t("Переименовать папку")}
          submitLabel={request.mode === "create" ? t("Создать") : t("Сохранить")}
          initialName={request.mode === "create" ? "" : request.name}
          onCancel={onClose}
          onSubmit={(name) => {
            if (request.mode === "create") createFolder(name, request.withItem);
            else renameFolder(request.folderId, name);
            onClose();
          }}
        />
      </DialogContent>
    </Dialog>
  );
}

/** That of the list of everything has no id. */
const findChip = (folderId: string) =>
  document.querySelector<HTMLElement>(`[data-folder-id="${CSS.escape(folderId)}"]`);

interface FolderNameFormProps {
  title: string;
  submitLabel: string;
  initialName: string;
  onCancel(): void;
  onSubmit(name: string): void;
}

function FolderNameForm({ title, submitLabel, initialName, onCancel, onSubmit }: FolderNameFormProps) {
  const { t } = useI18n();
  const fieldId = useId();
  const [name, setName] = useState(initialName);
  const isUsable = name.trim() !== "" && name.trim() !== initialName;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isUsable) onSubmit(name);
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <DialogTitle>{title}</DialogTitle>
      <div className="flex flex-col gap-1.5">
        <label htmlFor={fieldId} className="text-muted-foreground text-xs">
          {t("Название папки")}
        </label>
        <Input
          id={fieldId}
          value={name}
          maxLength={MAX_FOLDER_NAME}
          autoComplete="off"
          onFocus={({ target }) => target.select()}
          onChange={({ target }) => setName(target.value)}
        />
      </div>
      <DialogFooter>
        <Button variant="outline" onClick={onCancel}>
          {t("Отмена")}
        </Button>
        <Button type="submit" disabled={!isUsable}>
          {submitLabel}
        </Button>
      </DialogFooter>
    </form>
  );
}
