import { type FormEvent, useState } from "react";
import { useTeamsStore } from "@/entities/teams/store";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { settingsPath } from "@/shared/lib/routes/paths";
import { stripLeadingWhitespace } from "@/shared/lib/text/validators";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { Modal } from "@/shared/ui/dialogs/Modal";
import { ValidatedTextField } from "@/shared/ui/ValidatedTextField";
import { useSwitchWorkspace } from "./useSwitchWorkspace";

export default function CreateTeamDialog({ isOpen, onClose }: { isOpen: boolean; onClose(): void }) {
  const { t } = useI18n();
  const switchWorkspace = useSwitchWorkspace();
  const [name, setName] = useState("");
  const [isCreating, setIsCreating] = useState(false);
  const canSave = name.trim() !== "" && !isCreating;

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    setIsCreating(true);
    try {
      const team = await useTeamsStore.getState().create(name.trim());
      setName("");
      onClose();
      switchWorkspace(team.id, settingsPath());
    } catch (error) {
      appToast.error(failureText(error, t("Ошибка создания тимы")));
    } finally {
      setIsCreating(false);
    }
  };

  return (
    <Modal isOpen={isOpen} onClose={onClose} title={t("team.new.title")}>
      <form onSubmit={submit} className="flex flex-col gap-4">
        <ValidatedTextField
          value={name}
          onValueChange={(text) => setName(stripLeadingWhitespace(text))}
          aria-label={t("team.new.placeholder")}
          placeholder={t("team.new.placeholder")}
          maxLength={50}
        />
        <div className="flex justify-end gap-2">
          <Button variant="outline" onClick={onClose}>
            {t("common.cancel")}
          </Button>
          <Button type="submit" disabled={!canSave}>
            {t("common.save")}
          </Button>
        </div>
      </form>
    </Modal>
  );
}
