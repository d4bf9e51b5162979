import {
  asNumber,
  asRecord,
  asText,
  parseList,
  toIdString,
  type WireRecord,
  withoutAbsent,
} from "@/shared/lib/wire/fields";

/** A group of chats inside a workspace; people call it "команда". */
export interface Stream {
  id: string;
  title: string;
  /** Also what the description page of the board shows. */
  description: string;
  avatar_url: string | null;
  position?: number;
  /** Absent: the service offers no private streams. */
  is_private?: boolean;
  /** The workspace's own stream, which no list shows. */
  is_system: boolean;
  is_call_recording: boolean;
  /** These three absent: the service automates no calls. */
  is_call_video_recording?: boolean;
  is_call_transcription?: boolean;
  call_transcription?: CallTranscription | null;
  is_show_threads_members_only: boolean;
  admins: StreamAdmin[];
  /** The members who are no admins. */
  users: StreamPerson[];
  /** Another form of the roster; where it is sent it stands for `admins` and `users` together. */
  members?: StreamPerson[];
  agents: StreamPerson[];
  digital_users: StreamBot[];
  statuses: StreamStatus[];
  custom_fields: CustomFieldDefinition[];
}

export interface StreamPerson {
  id: string;
  name: string;
}

interface StreamAdmin {
  user_id: string;
  user_name: string | null;
  type?: "OWNER" | "ADMIN";
}

interface StreamBot extends StreamPerson {
  type?: string;
}

interface CallTranscription {
  provider: string;
  model: string;
  /** Null: the language is found out by listening. */
  languages: string[] | null;
}

/** A column of the stream's board. */
export interface StreamStatus {
  id: string;
  name: string;
  color: string;
  position: number;
  enabled: boolean;
  /** Chats in it count as done. Older services don't say. */
  is_done_threads?: boolean;
}

/** A field that the stream gives each of its chats. */
export interface CustomFieldDefinition {
  id: string;
  name: string;
  /** "TEXT", "SELECT" …; newer services may know more types than we do. */
  type: string;
  enabled: boolean;
  is_required: boolean;
  default_value: string;
  position: number;
  /** What can be chosen, in lists only. */
  values?: CustomFieldOption[];
}

interface CustomFieldOption {
  id: string;
  name: string;
  default: boolean;
  enabled: boolean;
  position: number;
}

export function parseStream(data: unknown): Stream | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  if (!wire || !id) return null;
  return withoutAbsent({
    id,
    title: asText(wire.title) ?? asText(wire.name) ?? "",
    description: asText(wire.description) ?? "",
    avatar_url: asText(wire.avatar_url),
    position: asNumber(wire.position) ?? undefined,
    is_private: readFlag(wire, "is_private"),
    is_system: wire.is_system === true,
    is_call_recording: wire.is_call_recording === true,
    is_call_video_recording: readFlag(wire, "is_call_video_recording"),
    is_call_transcription: readFlag(wire, "is_call_transcription"),
    call_transcription:
      "call_transcription" in wire ? parseCallTranscription(wire.call_transcription) : undefined,
    is_show_threads_members_only: wire.is_show_threads_members_only === true,
    admins: parseList(wire.admins, parseAdmin),
    users: parseList(wire.users, parsePerson),
    members: Array.isArray(wire.members) ? parseList(wire.members, parsePerson) : undefined,
    agents: parseList(wire.agents, parsePerson),
    digital_users: parseList(wire.digital_users, parseBot),
    statuses: parseList(wire.statuses, parseStreamStatus),
    custom_fields: parseList(wire.custom_fields, parseCustomField),
  });
}

/** The key alone says that the service knows the setting. */
function readFlag(wire: WireRecord, key: string): boolean | undefined {
  return key in wire ? Boolean(wire[key]) : undefined;
}

export function parsePerson(data: unknown): StreamPerson | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  return wire && id ? { id, name: asText(wire.name) ?? "" } : null;
}

function parseAdmin(data: unknown): StreamAdmin | null {
  const wire = asRecord(data);
  const userId = toIdString(wire?.user_id) ?? toIdString(wire?.id);
  if (!wire || !userId) return null;
  const type = (asText(wire.type) ?? asText(wire.role))?.toUpperCase();
  return withoutAbsent({
    user_id: userId,
    user_name: asText(wire.user_name) ?? asText(wire.name),
    type: type === "OWNER" || type === "ADMIN" ? type : undefined,
  });
}

function parseBot(data: unknown): StreamBot | null {
  const person = parsePerson(data);
  const { type, role } = asRecord(data) ?? {};
  return person && withoutAbsent({ ...person, type: asText(type) ?? asText(role)?.toUpperCase() });
}

function parseCallTranscription(data: unknown): CallTranscription | null {
  const wire = asRecord(data);
  if (!wire) return null;
  return {
    provider: asText(wire.provider) ?? "",
    model: asText(wire.model) ?? "",
    languages: Array.isArray(wire.languages) ? parseList(wire.languages, asText) : null,
  };
}

function parseStreamStatus(data: unknown): StreamStatus | null {
  const person = parsePerson(data);
  const wire = asRecord(data);
  if (!wire || !person) return null;
  return withoutAbsent({
    ...person,
    color: asText(wire.color) ?? "",
    position: asNumber(wire.position) ?? 0,
    enabled: wire.enabled !== false,
    is_done_threads: typeof wire.is_done_threads === "boolean" ? wire.is_done_threads : undefined,
  });
}

function parseCustomField(data: unknown): CustomFieldDefinition | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  const type = asText(wire?.type);
  if (!wire || !id || !type) return null;
  return withoutAbsent({
    id,
    name: asText(wire.name) ?? "",
    type,
    enabled: wire.enabled !== false,
    is_required: wire.is_required === true,
    default_value: asText(wire.default_value) ?? "",
    position: asNumber(wire.position) ?? 0,
    values: Array.isArray(wire.values) ? parseList(wire.values, parseOption) : undefined,
  });
}

function parseOption(data: unknown): CustomFieldOption | null {
  const wire = asRecord(data);
  const option = parsePerson(data);
  return (
    wire &&
    option && {
      ...option,
      default: wire.default === true,
      enabled: wire.enabled !== false,
      position: asNumber(wire.position) ?? 0,
    }
  );
}
