import { Plus } from "lucide-react";
import { type ReactElement, useImperativeHandle, useState } from "react";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import type { Choice } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { tickedPeople } from "./tickedPeople";
import { type InviteeSource, useInvitees } from "./useInvitees";

interface AddMembersButtonProps extends InviteeSource {
  teamId: string | undefined;
  onAdd: (invitees: readonly Choice[]) => void;
  /** A press beside the list adds too. For where nobody is told at once; elsewhere the list waits for its button. */
  addsWhenLeft: boolean;
  /** In place of the small plus. */
  trigger?: ReactElement;
  /** When everybody is there. */
  emptyText?: string;
}

export function AddMembersButton({ onAdd, addsWhenLeft, trigger, ...source }: AddMembersButtonProps) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const add = (chosen: readonly Choice[]) => {
    setOpen(false);
    onAdd(chosen);
  };
  return (
    <Popover
      open={isOpen}
      onOpenChange={(opens, details) => {
        const isDropped = details.reason === "escape-key" || details.reason === "imperative-action";
        if (opens || isDropped || !tickedPeople.current?.length) setOpen(opens);
        // The focus leaves before the click is over: the new names would push its button from under the pointer.
        else if (addsWhenLeft && details.reason !== "focus-out") add(tickedPeople.current);
        else details.cancel();
      }}
    >
      <PopoverTrigger
        render={
          trigger ?? (
            <TooltipIconButton
              size="icon-xs"
              tooltip={t("Добавить участника")}
              className="text-muted-foreground max-md:size-touch"
            >
              <Plus aria-hidden className="size-4" />
            </TooltipIconButton>
          )
        }
      />
      <PopoverContent align="end" aria-label={t("Добавить участника")} className="gap-0 overflow-hidden p-0">
        <InviteePicker {...source} onAdd={add} />
      </PopoverContent>
    </Popover>
  );
}

function InviteePicker({
  teamId,
  onAdd,
  emptyText,
  ...source
}: Omit<AddMembersButtonProps, "addsWhenLeft" | "trigger">) {
  const { t } = useI18n();
  const [text, setText] = useState("");
  const [ticked, setTicked] = useState<readonly Choice[]>([]);
  const { groups, isSearching, isNobodyLeft } = useInvitees(teamId, source, text);
  // Somebody else may have added them meanwhile.
  const there = new Set([...source.members, ...source.appsInChat].map(({ id }) => id));
  const chosen = ticked.filter(({ id }) => !there.has(id));
  useImperativeHandle(tickedPeople, () => chosen);
  return (
    <ChoosePeople
      mode="many"
      text={text}
      onText={setText}
      isLoading={isSearching}
      groups={groups}
      chosen={chosen}
      onChosen={setTicked}
      emptyText={isNobodyLeft ? (emptyText ?? t("Все уже в чате")) : undefined}
      submitText={t("Добавить")}
      onDone={onAdd}
    />
  );
}
