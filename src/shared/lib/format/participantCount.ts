import { translate } from "../i18n/translate";

/** "5 участников, 2 в сети". */
export function formatParticipantCount(count: number, online = 0): string {
  const participants = translate("{{count}} участник", { count });
  return online > 0 ? `${participants}, ${translate("{{online}} в сети", { online })}` : participants;
}

/** "5 участников, 2 в сети · 1 агент". */
export function formatParticipantAndAgentCount(count: number, agents: number, online = 0): string {
  const participants = formatParticipantCount(count, online);
  return agents ? `${participants} · ${translate("{{count}} агент", { count: agents })}` : participants;
}
