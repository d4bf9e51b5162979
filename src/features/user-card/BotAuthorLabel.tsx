import { Bot } from "lucide-react";
import { useBotOwner } from "./useBotOwner";

/** The author line of a bot's message: its name and whose bot it is. */
export default function BotAuthorLabel({ botId, name }: { botId: string; name: string }) {
  const owner = useBotOwner(botId);
  return (
    <span className="flex min-w-0 items-center gap-1">
      <Bot aria-hidden className="size-3.5 text-muted-foreground" />
      <bdi className="truncate">{name}</bdi>
      {owner?.label && (
        <span className="truncate font-normal text-bubble-meta">
          · <bdi>{owner.label}</bdi>
        </span>
      )}
    </span>
  );
}
