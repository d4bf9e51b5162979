import { useState } from "react";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import { type Choice, findChoices } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";

interface InvitePickerDialogProps {
  people: readonly Choice[];
  isOpen: boolean;
  onClose: () => void;
  onPick: (person: Choice) => void;
}

/** For those who aren't in the conversation. */
export function InvitePickerDialog({ people, isOpen, onClose, onPick }: InvitePickerDialogProps) {
  const { t } = useI18n();
  const [text, setText] = useState("");
  const close = () => {
    setText("");
    onClose();
  };
  return (
    <Dialog open={isOpen} onOpenChange={(opens) => !opens && close()}>
      <DialogContent className="gap-2 p-0 pt-4">
        <DialogTitle className="px-4">{t("call.invite.pickerTitle")}</DialogTitle>
        <ChoosePeople
          mode="one"
          placeholder={t("call.invite.search")}
          text={text}
          onText={setText}
          isLoading={false}
          groups={[{ key: "people", heading: "", items: findChoices(people, text) }]}
          chosen={[]}
          onChosen={([person]) => {
            if (person) onPick(person);
            close();
          }}
          emptyText={t(people.length === 0 ? "call.invite.nobody" : "call.invite.notFound")}
        />
      </DialogContent>
    </Dialog>
  );
}
