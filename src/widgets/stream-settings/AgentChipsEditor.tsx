import { Plus } from "lucide-react";
import { useState } from "react";
import type { StreamPerson } from "@/entities/streams/records";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import { ChosenChip } from "@/features/choose-people/ChosenChip";
import { type Choice, findChoices } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface AgentChipsEditorProps {
  agents: readonly StreamPerson[];
  available: readonly StreamPerson[];
  onChange: (agents: StreamPerson[]) => void;
}

const toChoice = ({ id, name }: StreamPerson): Choice => ({ kind: "agent", id, name, avatarUrl: null });

export function AgentChipsEditor({ agents, available, onChange }: AgentChipsEditorProps) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const [text, setText] = useState("");
  const left = available.filter(({ id }) => !agents.some((agent) => agent.id === id)).map(toChoice);
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {agents.map((agent) => (
        <ChosenChip
          key={agent.id}
          choice={toChoice(agent)}
          onRemove={() => onChange(agents.filter((other) => other !== agent))}
        />
      ))}
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger
          render={
            <TooltipIconButton
              tooltip={t("Добавить агента")}
              size="icon-sm"
              className="rounded-full bg-primary-soft text-primary max-md:size-touch"
            >
              <Plus aria-hidden />
            </TooltipIconButton>
          }
        />
        <PopoverContent align="start" sideOffset={6} aria-label={t("Добавить агента")} className="gap-0 p-0">
          <ChoosePeople
            mode="one"
            text={text}
            onText={setText}
            isLoading={false}
            groups={[{ key: "agents", heading: "", items: findChoices(left, text) }]}
            chosen={[]}
            onChosen={(chosen) => {
              setOpen(false);
              setText("");
              onChange([...agents, ...chosen.map(({ id, name }) => ({ id, name }))]);
            }}
            emptyText={t("Нет доступных агентов")}
            placeholder={t("Найти агента...")}
          />
        </PopoverContent>
      </Popover>
      {agents.length === 0 && !isOpen && (
        <span className="text-muted-foreground text-ui">{t("Нет доступных агентов")}</span>
      )}
    </div>
  );
}
