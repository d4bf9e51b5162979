import type { Json, Stream } from "../records.ts";
import { managesStream, memberRole, seesThreadOfStream } from "../rights.ts";
import { threadsOfStream, unreadOf } from "../unread.ts";
import type { World } from "../world.ts";
import { lastShownMessage } from "./messages.ts";
import { personView } from "./people.ts";
import { pinsView, streamNotificationsView, threadRowState } from "./places.ts";
import { statusesView } from "./threads.ts";

export function streamView(world: World, stream: Stream): Json {
  const admins = [stream.ownerId, ...stream.adminIds];
  return {
    id: stream.id,
    title: stream.title,
    name: stream.title,
    description: stream.description,
    avatar_url: stream.avatarUrl,
    position: stream.position,
    ...(world.missingFeatures.has("private_streams") ? {} : { is_private: stream.isPrivate }),
    is_system: stream.isSystem,
    ...(world.missingFeatures.has("call_automation")
      ? {}
      : {
          is_call_recording: stream.callSettings.recording,
          is_call_video_recording: stream.callSettings.videoRecording,
          is_call_transcription: stream.callSettings.transcription,
          call_transcription: stream.callSettings.model,
        }),
    is_show_threads_members_only: stream.membersOnlyThreads,
    admins: admins.map((id) => ({
      id,
      user_id: id,
      user_name: world.people.get(id)?.name ?? "",
      type: id === stream.ownerId ? "OWNER" : "ADMIN",
    })),
    users: stream.userIds.filter((id) => !admins.includes(id)).map((id) => personView(world, id)),
    agents: [],
    digital_users: stream.bots.map(({ id, role }) => ({
      id,
      name: world.bots.get(id)?.name ?? "",
      type: role,
    })),
    statuses: statusesView(stream),
    custom_fields: stream.fields.map((field) => ({
      id: field.id,
      name: field.name,
      type: field.type,
      enabled: field.enabled,
      is_required: field.isRequired,
      default_value: field.defaultValue,
      position: field.position,
      ...(field.type.endsWith("SELECT") ? { values: field.options } : {}),
    })),
  };
}

/** A stream as a row of the sidebar. */
export function streamRowView(world: World, stream: Stream, userId: string): Json {
  const state = stream.states.get(userId);
  const unreadThreads: Json[] = [];
  const total = { count: 0, mentions: 0, reactions: 0 };
  let lastActivity = stream.createdAt;
  for (const thread of threadsOfStream(world, stream.id)) {
    if (!seesThreadOfStream(world, stream, thread, userId)) continue;
    lastActivity = Math.max(lastActivity, lastShownMessage(world, thread, userId)?.createdAt ?? 0);
    const unread = unreadOf(world, thread, userId);
    total.count += unread.count;
    total.mentions += unread.mentions;
    total.reactions += unread.reactions;
    if (unread.count || unread.mentions || unread.reactions || thread.states.get(userId)?.markedUnread) {
      unreadThreads.push({ id: thread.id, name: thread.title, ...threadRowState(world, thread, userId) });
    }
  }
  return {
    id: stream.id,
    title: stream.title,
    position: stream.position,
    role: memberRole(stream, userId),
    is_admin: managesStream(world, stream, userId),
    ...(world.missingFeatures.has("private_streams") ? {} : { is_private: stream.isPrivate }),
    is_system: stream.isSystem,
    avatar_url: stream.avatarUrl,
    unread_threads: unreadThreads,
    unread_messages_count: total.count,
    unread_mentions_count: total.mentions,
    unread_reactions_count: total.reactions,
    last_read_message_id: null,
    read_outbox_max_id: null,
    marked_unread: state?.markedUnread ?? false,
    archived_date: state?.archivedAt ?? null,
    notifications: streamNotificationsView(world, stream, userId),
    last_activity_at: lastActivity,
    pins: pinsView(world, userId, stream.id),
    ...(world.missingFeatures.has("drafts") ? {} : { composer_draft: null }),
  };
}
