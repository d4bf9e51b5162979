import { conversationKey } from "@/entities/conversations/key";
import { readConversation, streamRowId } from "@/entities/conversations/rows";
import { mapDtoToThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { readStreamSettings, type StreamSettings } from "@/entities/stream-settings/records";
import { parseStream } from "@/entities/streams/records";
import { parseTeamOverview, type TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { lastMessageAmong } from "@/features/sidebar-items/lastMessage";
import { chatsUserTopic, teamUserTopic } from "@/shared/lib/addresses/topics";
import { signsIn } from "./deeds";
import type { Person } from "./person";
import type { Stage } from "./stage";

/** Where people see something else than the service knows, in lines to be read. None: all is well. */
export async function listDifferences(stage: Stage): Promise<string[]> {
  const lines = [
    ...(await listAbsent(stage)),
    ...(await compareTyped(stage)),
    ...(await compareDocument(stage)),
    ...(await compareSettings(stage)),
  ];
  for (const person of stage.people) {
    lines.push(...(await compareMessages(stage, person)), ...(await compareCounts(stage, person)));
  }
  return lines;
}

/** Whoever has missed nothing so far agrees with the service also while he hears nothing. */
async function listAbsent({ control, people, chat, writers }: Stage): Promise<string[]> {
  const sockets = (await control("GET", "/sockets")) as { user: string; topics: string[] }[];
  const wanted = [chat.messagesTopic, chatsUserTopic(), teamUserTopic()];
  const listeners = sockets
    .filter(({ topics }) => wanted.every((topic) => topics.includes(topic)))
    .map(({ user }) => writers.get(user));
  return people
    .filter(({ name, isChatOpen }) => !isChatOpen || !listeners.includes(name))
    .map(({ name }) => `${name} isn't back`);
}

/** Each message that was typed is there once. */
async function compareTyped({ control, people, chat, typed }: Stage): Promise<string[]> {
  for (const person of people) person.tryAgain();
  const answer = await control("GET", `/as/kira${chat.messagesPath}?limit=200`);
  const texts = (answer as { messages: { text: string | null }[] }).messages.map(({ text }) => text);
  return [...typed].flatMap((sign) => {
    const times = texts.filter((text) => text?.split(/\s/).includes(sign)).length;
    return times === 1 ? [] : [`${sign} was typed, and is there ${times} times`];
  });
}

/** Both read what the service has, and each word that they have written stands there once. */
async function compareDocument({ control, people, sharedPaths: [path], words }: Stage): Promise<string[]> {
  const { text } = (await control("GET", `/as/kira${path}`)) as { text: string };
  const written = text.split(/\s+/).filter(Boolean);
  return [
    ...compare("The words of the document", [...words].sort(), written.sort()),
    ...people.flatMap(({ name, work }) => compare(`${name}'s document`, [text], [String(work.text)])),
  ];
}

/** Both see what the service has, and each entry that they have added is there once. */
async function compareSettings({ control, people, sharedPaths, entries }: Stage): Promise<string[]> {
  for (const { work } of people) if (work.isUnsaved) await work.save();
  const stream = parseStream(await control("GET", `/as/owner${sharedPaths[1]}`));
  if (!stream) return ["The stream is gone"];
  const truth = readStreamSettings(stream);
  const { administrators, statuses, customFields } = truth;
  const added = [...administrators.map(({ id }) => id), ...signsIn(JSON.stringify([statuses, customFields]))];
  return [
    ...compare("The stream's entries", [...entries].sort(), added.sort()),
    ...people.flatMap(({ name, work }) =>
      compare(`${name}'s settings`, describeSettings(truth), describeSettings(work.settings)),
    ),
  ];
}

const describeSettings = (settings: StreamSettings | null): string[] =>
  settings
    ? [settings.name, ...settings.administrators, ...settings.statuses, ...settings.customFields].map(
        (entry) => JSON.stringify(entry),
      )
    : [];

async function compareMessages({ control, chat }: Stage, { name, messages }: Person): Promise<string[]> {
  const answer = await control("GET", `/as/${name}${chat.messagesPath}?limit=200`);
  const truth = (answer as { messages: unknown[] }).messages.map((wire) =>
    mapDtoToThreadMessage(wire, chat.id),
  );
  const last = lastMessageAmong(truth);
  const row = readConversation(conversationKey(name, chat.id));
  return [
    ...compare(`${name}'s messages`, truth.reverse().map(describeMessage), messages.map(describeMessage)),
    ...compare(`${name}'s list`, [`${last?.id} ${last?.text}`], [`${row.last?.id} ${row.last?.text}`]),
  ];
}

function describeMessage({ id, sequence, text, reactions, reads }: ThreadMessage): string {
  const given = reactions.map(({ reaction, userId }) => `${reaction}${userId}`).sort();
  return `#${sequence} ${id} "${text}" ${given} read by ${reads.map(({ userId }) => userId).sort()}`;
}

async function compareCounts({ control }: Stage, { name, overview }: Person): Promise<string[]> {
  const truth = parseTeamOverview({ data: await control("GET", `/as/${name}/client-api/`) });
  const rowCountOf = (id: string) => readConversation(conversationKey(name, id)).unread;
  const shown = overview ? describeCounts(overview, rowCountOf) : [];
  return compare(`${name}'s unread counts`, describeCounts(truth), shown);
}

interface Counted {
  id: string;
  answered: { unread: number };
}

/** Without `rowCountOf` what the service has answered. */
function describeCounts(
  { chats, streams }: TeamOverviewSnapshot,
  rowCountOf?: (id: string) => number,
): string[] {
  const describe = (kind: string, listed: readonly Counted[] = [], rowId = (id: string) => id) =>
    listed.flatMap(({ id, answered }) => {
      const count = rowCountOf ? rowCountOf(rowId(id)) : answered.unread;
      return count ? `${kind} ${id}: ${count}` : [];
    });
  return [
    ...describe("chat", chats),
    ...describe("stream", streams, streamRowId),
    ...streams.flatMap(({ unreadThreads }) => describe("thread", unreadThreads)),
  ].sort();
}

/** The order counts too. */
function compare(what: string, truth: string[], shown: string[]): string[] {
  if (truth.join("\n") === shown.join("\n")) return [];
  const differences = [
    ...truth.filter((line) => !shown.includes(line)).map((line) => `  missing ${line}`),
    ...shown.filter((line) => !truth.includes(line)).map((line) => `  wrong   ${line}`),
  ];
  const misplaced = shown.filter((line, index) => line !== truth[index]).map((line) => `  misplaced ${line}`);
  return [`${what} differ:`, ...(differences.length > 0 ? differences : misplaced)];
}
