import {
  AlarmClockCheck,
  Bot,
  Cpu,
  Hourglass,
  Inbox,
  type LucideIcon,
  Mail,
  MessageSquareCode,
  Network,
  Send,
  Shuffle,
  UserCheck,
  Workflow,
} from "lucide-react";
import { type AgentSign, agentKindStyle } from "@/entities/agents/kindStyle";
import { KindMark } from "@/shared/ui/KindMark";

const ICONS: Record<AgentSign, LucideIcon> = {
  hourglass: Hourglass,
  alarm: AlarmClockCheck,
  person: UserCheck,
  arrows: Shuffle,
  network: Network,
  inbox: Inbox,
  mail: Mail,
  plane: Send,
  workflow: Workflow,
  chip: Cpu,
  speech: MessageSquareCode,
  bot: Bot,
};

interface AgentKindMarkProps {
  kindId: string;
  name?: string;
}

/** The sign by which a kind of agent is known. */
export function AgentKindMark({ kindId, name }: AgentKindMarkProps) {
  const { accent, sign } = agentKindStyle(kindId, name);
  return <KindMark icon={ICONS[sign]} accent={accent} />;
}
