import { callSettingFields } from "@/entities/call-settings/records";
import { asText } from "@/shared/lib/wire/fields";
import {
  flag,
  id,
  kind,
  listOf,
  memberId,
  number,
  type Parsed,
  record,
  text,
  url,
} from "@/shared/lib/wire/record";

const named = { id: id("id"), name: text("name").or("") };
/** What can be switched off, and is on unless the service says so. */
const placed = { position: number("position").or(0), enabled: flag("enabled").or(true) };
const upperCase = (value: unknown) => asText(value)?.toUpperCase();
const ADMIN_TYPES = ["OWNER", "ADMIN"] as const;
const adminType = kind((value) => ADMIN_TYPES.find((type) => type === upperCase(value)));
/** The key alone says that the service knows the setting. */
const setting = kind((value) => (value === undefined ? null : Boolean(value)));

export type StreamPerson = Parsed<typeof parsePerson>;
export const parsePerson = record(named);

const parseAdmin = record({
  userId: memberId("user_id", "id"),
  userName: text("user_name", "name").orNull,
  type: adminType("type", "role").optional,
});

const parseMember = record({ ...named, role: adminType("role", "type").optional });

const parseBot = record({ ...named, type: kind(upperCase)("type", "role").optional });

/** A column of the stream's board. */
export type StreamStatus = Parsed<typeof parseStreamStatus>;
const parseStreamStatus = record({
  ...named,
  ...placed,
  color: text("color").or(""),
  /** Chats in it count as done. Older services don't say. */
  isDoneThreads: flag("is_done_threads").optional,
});

const parseOption = record({ ...named, ...placed, default: flag("default").or(false) });

/** A field that the stream gives each of its chats. */
export type CustomFieldDefinition = Parsed<typeof parseCustomField>;
const parseCustomField = record({
  ...named,
  ...placed,
  /** "TEXT", "SELECT" …; newer services may know more types than we do. */
  type: text("type"),
  isRequired: flag("is_required").or(false),
  defaultValue: text("default_value").or(""),
  /** What can be chosen, in lists only. */
  values: listOf(parseOption)("values").optional,
});

/** A group of chats inside a workspace; people call it "команда". */
export type Stream = Parsed<typeof parseStream>;
export const parseStream = record({
  id: id("id"),
  title: text("title", "name").or(""),
  /** Also what the description page of the board shows. */
  description: text("description").or(""),
  avatarUrl: url("avatar_url").orNull,
  position: number("position").optional,
  /** Absent: the service offers no private streams. */
  isPrivate: setting("is_private").optional,
  /** The workspace's own stream, which no list shows. */
  isSystem: flag("is_system").or(false),
  isCallRecording: flag("is_call_recording").or(false),
  ...callSettingFields,
  isShowThreadsMembersOnly: flag("is_show_threads_members_only").or(false),
  admins: listOf(parseAdmin)("admins").or([]),
  /** The members who are no admins. */
  users: listOf(parsePerson)("users").or([]),
  /** Another form of the roster; where it is sent it stands for `admins` and `users` together. */
  members: listOf(parseMember)("members").optional,
  agents: listOf(parsePerson)("agents").or([]),
  digitalUsers: listOf(parseBot)("digital_users").or([]),
  statuses: listOf(parseStreamStatus)("statuses").or([]),
  customFields: listOf(parseCustomField)("custom_fields").or([]),
});
