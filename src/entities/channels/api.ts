/*
 * Makes the requests for a workspace's channels, their chats and the messages in them, and parses
 * the answers into records. Changes to channels go through helpers that deal with uncertain
 * outcomes: creating compares the channel lists, and updating reads the newest settings before it
 * writes. `mergeChannelSettings` has the shape that a `join` for `updateTeamChannel` can be built
 * on, once the settings before and after the user's edit are bound to it.
 */
import { unlessBlank } from "@/entities/messages/outsideText";
import type { ThreadMessage } from "@/entities/messages/records";
import type { SendAttachment } from "@/entities/messages/threadAdapter";
import { getApiTarget, getAuthApiBase, getTeamApiBase } from "@/shared/config/apiBase";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { ToldError } from "@/shared/lib/http/failureText";
import { findNew, makeOnce, saveSurely } from "@/shared/lib/http/makeOnce";
import { pathSegment } from "@/shared/lib/http/pathSegment";
import { readListPage } from "@/shared/lib/http/readListPage";
import { translate } from "@/shared/lib/i18n/translate";
import { mergeFields } from "@/shared/lib/merge/mergeList";
import { requestTeamData, requestTeamRecord } from "@/shared/lib/session/requestTeam";
import { requestWithAuthSession } from "@/shared/lib/session/requestWithAuthSession";
import { type UploadOptions, uploadToTeam } from "@/shared/lib/session/uploadToTeam";
import { listIn, parseList } from "@/shared/lib/wire/fields";
import { toWireId } from "@/shared/lib/wire/wireId";
import { channelDialogKey } from "./dialogKey";
import {
  type Channel,
  type ChannelChat,
  type ChannelKind,
  parseChannel,
  parseChannelChat,
  parseChannelKind,
  parseChannelMessage,
} from "./records";

interface Cancellable {
  signal?: AbortSignal;
}

const channelPath = (channelId: string, path = "") => `/channels/${pathSegment(channelId)}${path}`;
const chatPath = (channelId: string, chatId: string, path = "") =>
  channelPath(channelId, `/threads/${pathSegment(chatId)}${path}`);

// --- channels ---

export const listTeamChannels = (teamId: string, { signal }: Cancellable = {}): Promise<Channel[]> =>
  requestTeamRecord(teamId, "/channels", listIn("channels", parseChannel), { signal });

/** What can be connected. The sign-in service knows it, where workspaces have services of their own. */
export async function listChannelCatalog(
  teamId: string,
  { signal }: Cancellable = {},
): Promise<ChannelKind[]> {
  const isFixed = getApiTarget().kind === "fixed";
  const url = isFixed ? `${getTeamApiBase(teamId)}/channels` : `${getAuthApiBase()}/channels/`;
  const answer = await requestWithAuthSession(
    (token) => apiRequest<unknown>(url, { headers: buildAuthHeaders({ token, teamId }), signal }),
    { signal, on401AfterRefresh: "http-error" },
  );
  return parseList(readListPage(answer, ["channels"]).items, parseChannelKind);
}

/** What can be set of a channel. */
export type ChannelSettings = Pick<
  Channel,
  "name" | "description" | "kindId" | "userIds" | "agentIds" | "adminIds"
>;

/**
 * Holds only what creating and updating send alike. Admins are missing here because creating
 * leaves out an empty list, while updating sends it even when empty; the kind is sent on creation
 * alone.
 */
const settingsToWire = ({ name, description, userIds, agentIds }: ChannelSettings) => ({
  name: name.trim(),
  description: description.trim(),
  user_ids: userIds.map(toWireId),
  agent_ids: agentIds.map(toWireId),
});

/** Gives the channel as far as the service tells of it: at least its id. */
export async function createTeamChannel(
  teamId: string,
  settings: ChannelSettings,
): Promise<Pick<Channel, "id" | "settingUrl">> {
  const { kindId, adminIds } = settings;
  const body = {
    ...settingsToWire(settings),
    channel_global_id: kindId,
    // Without them the service names whoever has made it.
    ...(adminIds.length > 0 && { user_admin_ids: adminIds.map(toWireId) }),
  };
  const list = () => listTeamChannels(teamId);
  // The first listing is awaited among the arguments, so it is complete before the creation starts
  // and can't contain the new channel. If it fails it becomes null and doesn't stop the creation.
  // Names are compared with `body.name`, which is trimmed, as that is the form that was sent.
  const created = await makeOnce<Channel>(
    () => requestTeamRecord(teamId, "/channels", parseChannel, { method: "POST", body }),
    findNew(
      await list().catch(() => null),
      list,
      ({ name, kindId }) => name === body.name && kindId === settings.kindId,
    ),
  );
  // The rest may be empty, and isn't what was typed.
  return { id: created.id, settingUrl: created.settingUrl };
}

/**
 * Two empty lists mean no restriction, not that nobody has access.
 */
const isForEverybody = ({ userIds, agentIds }: ChannelSettings) => userIds.length + agentIds.length === 0;

/**
 * Sorting makes the order of ids irrelevant, and the space keeps users and agents apart: user 1
 * alone gives "1 ", agent 1 alone gives " 1".
 */
const accessOf = ({ userIds, agentIds }: ChannelSettings) =>
  [userIds, agentIds].map((ids) => ids.toSorted().join()).join(" ");

export function mergeChannelSettings(
  before: ChannelSettings,
  mine: ChannelSettings,
  newest: ChannelSettings,
): ChannelSettings {
  const merged = mergeFields(before, mine, newest);
  // Everybody and a few can't be put together, and two who each take somebody out don't mean to let everybody in.
  const isClear = ![mine, newest, merged].some(isForEverybody);
  // Users and agents are chosen as a pair, in three steps. If the user didn't touch access, the
  // newest holds; if no side is open to everybody, the merge holds; otherwise the user's own
  // choice does. Say users 1 and 2 had access, the user took out 2 and somebody else took out 1: a
  // merge that leaves nobody would open the channel to all, so the user's list with 1 stands.
  const { userIds, agentIds } = accessOf(mine) === accessOf(before) ? newest : isClear ? merged : mine;
  return { ...merged, userIds, agentIds };
}

/** `join` puts the changes together with what others have changed meanwhile. Gives what holds then. */
export async function updateTeamChannel(
  teamId: string,
  channelId: string,
  join: (newest: ChannelSettings) => ChannelSettings,
): Promise<ChannelSettings> {
  // The list is read within `save`, so that each run joins the changes with the settings of that
  // moment and not with those of an earlier try.
  const save = async () => {
    const newest = (await listTeamChannels(teamId)).find(({ id }) => id === channelId);
    // Thrown before anything is sent, so a channel that is gone from the list is never written to.
    if (!newest) throw new ToldError(translate("Канал не найден или недоступен."));
    const joined = join(newest);
    const body = { ...settingsToWire(joined), user_admin_ids: joined.adminIds.map(toWireId) };
    await requestTeamData(teamId, channelPath(channelId), { method: "PATCH", body });
    // These are the settings as they were joined, before trimming and not as read back from the
    // service.
    return joined;
  };
  return saveSurely(save);
}

export async function deleteTeamChannel(teamId: string, channelId: string): Promise<void> {
  await requestTeamData(teamId, channelPath(channelId), { method: "DELETE" });
}

// --- their chats ---

interface Page {
  limit: number;
  skip: number;
}

/**
 * `skip` counts entries, not pages: the third page of 20 has limit 20 and skip 40.
 */
const pageQuery = ({ limit, skip }: Page) => ({ limit: String(limit), skip: String(skip) });

export async function listChannelChats(
  teamId: string,
  channelId: string,
  { filter, ...page }: Page & { filter: string | null },
  { signal }: Cancellable = {},
): Promise<ChannelChat[]> {
  // A filter that is null or empty adds no parameter at all, so the query is then just
  // "limit=20&skip=40".
  const query = new URLSearchParams({ ...pageQuery(page), ...(filter && { filter }) });
  const path = channelPath(channelId, `/chats?${query}`);
  return requestTeamRecord(teamId, path, listIn("threads", parseChannelChat), { signal });
}

export const getChannelThread = async (
  teamId: string,
  channelId: string,
  chatId: string,
  { signal }: Cancellable = {},
): Promise<ChannelChat> =>
  requestTeamRecord(teamId, chatPath(channelId, chatId), parseChannelChat, { signal });

/** The newest first. */
export async function listChannelThreadMessages(
  teamId: string,
  channelId: string,
  chatId: string,
  page: Page,
  { signal }: Cancellable = {},
): Promise<ThreadMessage[]> {
  const query = new URLSearchParams(pageQuery(page));
  // Messages are parsed under the key of their dialog, the same that `sendChannelThreadMessage`
  // uses, so that loaded and sent ones belong together.
  const key = channelDialogKey(channelId, chatId);
  const parse = listIn("messages", (message) => parseChannelMessage(message, key));
  return requestTeamRecord(teamId, chatPath(channelId, chatId, `/messages?${query}`), parse, { signal });
}

interface SendInput {
  text: string;
  replyToId?: string | null;
  attachments?: readonly SendAttachment[];
}

/** No id makes sure that a message that is sent again arrives only once. */
export async function sendChannelThreadMessage(
  teamId: string,
  channelId: string,
  chatId: string,
  { text, replyToId, attachments = [] }: SendInput,
  options?: UploadOptions,
): Promise<ThreadMessage | null> {
  const body = new FormData();
  body.set("text", text);
  if (replyToId) body.set("reply_message_id", replyToId);
  if (attachments.length > 0) {
    // The list describes the files and names the form fields that carry them. A picture sent as
    // media and a document give MEDIA with "file0" and FILE with "file1"; the loop below must
    // number the files in the same way.
    const list = attachments.map(({ type }, index) => ({
      type: type === "media" ? "MEDIA" : "FILE",
      file: `file${index}`,
    }));
    body.set("attachments", JSON.stringify(list));
  }
  for (const [index, { file }] of attachments.entries()) body.set(`file${index}`, file, file.name);
  const answer = await uploadToTeam(teamId, chatPath(channelId, chatId, "/messages"), body, options);
  return unlessBlank(parseChannelMessage(answer, channelDialogKey(channelId, chatId)));
}
