import type { ThreadMessage } from "@/entities/messages/records";

/** What plays is loaded after the start, and then listens here. */
interface Player {
  /** Gives how to go on; null when nothing played. */
  pause(): (() => void) | null;
  /** By all ids that it ever had. */
  forget(messageIds: readonly string[]): void;
}

const players: Player[] = [];
export const registerPlayer = (player: Player) => void players.push(player);

/** For a moment that needs silence. Gives how to go on after it; null when it was silent already. */
export function pausePlayers(): (() => void) | null {
  const goOn = players.map((player) => player.pause()).filter((play) => play !== null);
  return goOn[0] ?? null;
}

/** The ids that messages and their files had until they were sent from here, by those that the service gave them. */
const firstIds = new Map<string, string>();

export const firstIdOf = (id: string): string => firstIds.get(id) ?? id;

const idsOf = ({ id, attachments }: ThreadMessage) => [id, ...attachments.map((file) => file.id)];

/** What plays while its message is sent plays on when that has arrived. */
export function keepTrack(sent: ThreadMessage, arrived: ThreadMessage): void {
  const known = idsOf(sent);
  for (const [index, id] of idsOf(arrived).entries()) {
    const first = known[index];
    if (first && first !== id) firstIds.set(id, first);
  }
}

/** What is deleted isn't heard any more. */
export function silenceMessage(messageId: string): void {
  for (const player of players) player.forget([messageId, firstIdOf(messageId)]);
}
