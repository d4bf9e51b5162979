import { useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Modal } from "@/shared/ui/dialogs/Modal";
import { Input } from "@/shared/ui/Input";
import { createPersonalGroup } from "./openPersonalSpaceChat";
import { useGroupRequestStore } from "./requestStores";

const MAX_TITLE = 255;

/** Asks how to call the group that a chat of two leads to. */
export function GroupFromChatDialog() {
  const { t } = useI18n();
  const client = useQueryClient();
  const { pending, consume } = useGroupRequestStore();
  const [title, setTitle] = useState("");
  const [isCreating, setIsCreating] = useState(false);
  const people = pending?.people ?? [];
  const canCreate = title.trim() !== "" && !isCreating;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!canCreate) return;
    setIsCreating(true);
    const ids = people.map(({ id }) => id);
    const isDone = await createPersonalGroup(client, title.trim(), ids);
    setIsCreating(false);
    if (!isDone) return;
    setTitle("");
    consume();
  };

  return (
    <Modal
      isOpen={pending !== null}
      onClose={consume}
      title={t("Новая группа")}
      subtitle={people.map(({ name }) => name).join(", ")}
    >
      <form onSubmit={submit} className="flex flex-col gap-4">
        <Input
          value={title}
          maxLength={MAX_TITLE}
          aria-label={t("Название группы")}
          placeholder={t("Например, Релиз 1.8")}
          onChange={({ target }) => setTitle(target.value)}
        />
        <div className="flex justify-end gap-2">
          <Button variant="ghost" disabled={isCreating} onClick={consume}>
            {t("Отмена")}
          </Button>
          <Button type="submit" disabled={!canCreate} aria-busy={isCreating}>
            {isCreating ? t("Создаём…") : t("Создать группу")}
          </Button>
        </div>
      </form>
    </Modal>
  );
}
