import { type Accent, accentOf } from "@/shared/ui/accents";

/** Each has a picture where it is shown. */
export type AgentSign =
  | "hourglass"
  | "alarm"
  | "person"
  | "arrows"
  | "network"
  | "inbox"
  | "mail"
  | "plane"
  | "workflow"
  | "chip"
  | "speech"
  | "bot";

export interface AgentKindStyle {
  accent: Accent;
  sign: AgentSign;
  /** In Russian. */
  label: string;
}

/** The first that fits counts. */
const KNOWN: [pattern: RegExp, accent: Accent, sign: AgentSign, label: string][] = [
  // Not the middle of a translator.
  [/(?<![a-z])sla|нарушени|просроч|deadline|overdue/i, "amber", "hourglass", "SLA"],
  [/(?:response|reply).?time|время.?ответа/i, "amber", "alarm", "Время ответа"],
  [/назнач|ответствен|assign|responsib|owner/i, "teal", "person", "Назначение"],
  [/распред|маршрут|distrib|route|dispatch/i, "violet", "arrows", "Распределение"],
  [/routing/i, "violet", "network", "Маршрутизация"],
  [/inbox|входящ/i, "indigo", "inbox", "Входящие"],
  [/mail|почт/i, "indigo", "mail", "Почта"],
  [/telegram|tg|wa|messenger|месседжер|мессенджер/i, "sky", "plane", "Мессенджер"],
  [/workflow|scenario|сценар|процесс/i, "emerald", "workflow", "Сценарий"],
];

const SIGNS: Record<Accent, AgentSign> = {
  teal: "workflow",
  violet: "chip",
  indigo: "speech",
  sky: "bot",
  rose: "plane",
  emerald: "workflow",
  amber: "bot",
};

/** How a kind of agent looks, known or not: always the same. */
export function agentKindStyle(kindId: string, name = ""): AgentKindStyle {
  const id = kindId.toLowerCase();
  const known = KNOWN.find(([pattern]) => pattern.test(`${id} ${name}`));
  if (known) return { accent: known[1], sign: known[2], label: known[3] };
  const accent = accentOf(id || "agent", Object.keys(SIGNS) as Accent[]);
  return { accent, sign: SIGNS[accent], label: "Агент" };
}
