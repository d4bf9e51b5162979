import { type CallAutomation, readCallAutomation } from "@/entities/call-settings/automation";
import type { CustomFieldDefinition, Stream, StreamPerson, StreamStatus } from "@/entities/streams/records";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { getApiTarget } from "@/shared/config/apiBase";
import { translate } from "@/shared/lib/i18n/translate";

/** The person that an app speaks as, with his rights in the stream. */
export interface StreamBot extends StreamPerson {
  role: "ADMIN" | "USER";
}

/** What the form of a stream changes, and saves together. */
export interface StreamSettings {
  name: string;
  description: string;
  isPrivate: boolean;
  /** False: the service offers no private streams, or nothing says that it does. */
  isPrivateSupported: boolean;
  isCallRecording: boolean;
  /** Null: the service automates no calls. */
  callAutomation: CallAutomation | null;
  isShowThreadsMembersOnly: boolean;
  administrators: StreamPerson[];
  users: StreamPerson[];
  agents: StreamPerson[];
  digitalUsers: StreamBot[];
  statuses: StreamStatus[];
  customFields: CustomFieldDefinition[];
}

export function readStreamSettings(stream: Stream): StreamSettings {
  return {
    name: stream.title,
    description: stream.description,
    isPrivate: stream.isPrivate ?? false,
    isPrivateSupported: stream.isPrivate !== undefined,
    isCallRecording: stream.isCallRecording,
    callAutomation: readCallAutomation(stream),
    isShowThreadsMembersOnly: stream.isShowThreadsMembersOnly,
    administrators: stream.admins.map(({ userId, userName }) => ({ id: userId, name: userName ?? "" })),
    // Some services name the administrators here too.
    users: stream.users.filter(({ id }) => !stream.admins.some(({ userId }) => userId === id)),
    agents: stream.agents,
    digitalUsers: stream.digitalUsers.map(({ id, name, type }) => ({
      id,
      name,
      role: type === "ADMIN" ? "ADMIN" : "USER",
    })),
    statuses: stream.statuses,
    customFields: stream.customFields,
  };
}

const FIRST_STATUSES = [
  { name: "Новая", color: "#5B8DEF", isDoneThreads: false },
  { name: "В работе", color: "#4CAF50", isDoneThreads: false },
  { name: "Готово", color: "#9E9E9E", isDoneThreads: true },
];

/** A new stream begins with these. */
export function newStreamSettings({ streams }: Pick<TeamOverviewSnapshot, "streams">): StreamSettings {
  const isKnown = streams.length > 0 || getApiTarget().kind !== "fixed";
  return {
    name: "",
    description: "",
    // While no stream tells whether the service knows private ones, only those who are chosen come in. Sent like this
    // the stream says so too.
    isPrivate: !isKnown,
    isPrivateSupported:
      getApiTarget().kind !== "fixed" || streams.some(({ isPrivate }) => isPrivate !== undefined),
    isCallRecording: false,
    callAutomation: null,
    isShowThreadsMembersOnly: false,
    administrators: [],
    users: [],
    agents: [],
    digitalUsers: [],
    statuses: FIRST_STATUSES.map((status, position) => ({
      ...status,
      id: `status-${position + 1}`,
      name: translate(status.name),
      position,
      enabled: true,
    })),
    customFields: [],
  };
}

/** Taken off this list a bot stays in the stream. */
export function withAdminDigitalUsers(
  bots: readonly StreamBot[],
  chosen: readonly StreamPerson[],
): StreamBot[] {
  const isChosen = (id: string) => chosen.some((admin) => admin.id === id);
  const added = chosen.filter(({ id }) => !bots.some((bot) => bot.id === id));
  return [
    ...bots.map((bot): StreamBot => ({ ...bot, role: isChosen(bot.id) ? "ADMIN" : "USER" })),
    ...added.map(({ id, name }): StreamBot => ({ id, name, role: "ADMIN" })),
  ];
}

/** Taken off this list a bot leaves the stream. */
export const withMemberDigitalUsers = (
  bots: readonly StreamBot[],
  chosen: readonly StreamPerson[],
): StreamBot[] => [
  ...bots.filter(({ role }) => role === "ADMIN"),
  ...chosen.map(({ id, name }): StreamBot => ({ id, name, role: "USER" })),
];
