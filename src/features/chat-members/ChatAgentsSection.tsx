import { Bot, Plus, X } from "lucide-react";
import { useState } from "react";
import type { ThreadPerson } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Command, CommandEmpty, CommandInput, CommandItem, CommandList } from "@/shared/ui/Command";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { filterByKeywords } from "@/shared/ui/pickers/filterByKeywords";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { MemberRowLayout } from "./MemberRowLayout";

interface ChatAgentsSectionProps {
  agents: readonly ThreadPerson[];
  available: readonly ThreadPerson[];
  /** Missing, here and below: the viewer may not. */
  onAdd?: (agent: ThreadPerson) => void;
  onRemove?: (agent: ThreadPerson) => void;
}

/** The agents that answer in the open chat. Not every workspace has any. */
export function ChatAgentsSection({ agents, available, onAdd, onRemove }: ChatAgentsSectionProps) {
  const { t } = useI18n();
  const others = available.filter(({ id }) => !agents.some((agent) => agent.id === id));
  if (agents.length === 0 && others.length === 0) return null;
  return (
    <section aria-label={t("Агенты")}>
      <PanelSectionHeader
        icon={Bot}
        title={t("Агенты")}
        count={agents.length}
        actions={onAdd && <AddAgentButton agents={others} onAdd={onAdd} />}
      />
      <ul>
        {agents.map((agent) => (
          <MemberRowLayout
            key={agent.id}
            name={agent.name}
            avatar={<Bot aria-hidden className="m-2 size-4 text-muted-foreground" />}
            actions={
              onRemove && (
                <TooltipIconButton
                  size="icon-sm"
                  tooltip={t("Убрать агента из чата")}
                  aria-label={t("Убрать агента {{name}} из чата", { name: agent.name })}
                  className="text-muted-foreground max-md:size-touch"
                  onClick={() => onRemove(agent)}
                >
                  <X aria-hidden />
                </TooltipIconButton>
              )
            }
          />
        ))}
      </ul>
    </section>
  );
}

function AddAgentButton({
  agents,
  onAdd,
}: {
  agents: readonly ThreadPerson[];
  onAdd: (agent: ThreadPerson) => void;
}) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        render={
          <TooltipIconButton
            size="icon-xs"
            tooltip={t("Добавить агента")}
            className="text-muted-foreground max-md:size-touch"
          />
        }
      >
        <Plus aria-hidden className="size-4" />
      </PopoverTrigger>
      <PopoverContent align="end" aria-label={t("Добавить агента")} className="gap-0 overflow-hidden p-0">
        <Command filter={filterByKeywords}>
          <CommandInput placeholder={t("Поиск...")} />
          <CommandList
            // As high as all of them: one that shrinks while one types may move to the other side of its button.
            style={{ height: `${agents.length * 2 + 0.75}rem` }}
            className="min-h-20"
          >
            <CommandEmpty>{t("Не найдено")}</CommandEmpty>
            {agents.map((agent) => (
              <CommandItem
                key={agent.id}
                value={agent.id}
                keywords={[agent.name]}
                className="max-md:min-h-touch"
                onSelect={() => {
                  setOpen(false);
                  onAdd(agent);
                }}
              >
                <Bot aria-hidden className="text-muted-foreground" />
                <span className="truncate">{agent.name}</span>
              </CommandItem>
            ))}
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  );
}
