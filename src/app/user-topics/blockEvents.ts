import { personalChatsCache } from "@/entities/personal-chats/cache";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { userBlocksCache, userCache } from "@/entities/users/cache";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { personId, record } from "@/shared/lib/wire/record";
import { isViewer, type UserTopicHandler } from "./userTopic";

const parseBlock = record({ blocker: personId("blocker_user_id"), blocked: personId("blocked_user_id") });

/** The viewer has blocked somebody on another device, or somebody has blocked the viewer. */
export const blockChanged =
  (event: string): UserTopicHandler =>
  (topic, payload) => {
    const block = parseBlock(payload);
    if (!block) {
      diagnosticsLog.realtime("user_block.malformed_payload", { event });
      return;
    }
    const { client, viewerIds } = topic;
    const { blocker, blocked } = block;
    const isOwn = isViewer(topic, blocker);
    teamOverviewCache.refetchSoon(client, topic);
    personalChatsCache.refetchSoon(client);
    if (isOwn || !viewerIds[0]) userBlocksCache.refetchSoon(client);
    userCache.refetchByIdSoon(client, isOwn ? blocked : blocker);
  };
