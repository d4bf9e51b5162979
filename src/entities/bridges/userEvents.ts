import type { QueryClient } from "@tanstack/react-query";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { count } from "@/entities/team-overview/conversationState";
import { tellBridge, tellBridgeDialog } from "@/entities/team-overview/counts";
import { readMemberRole } from "@/entities/team-overview/records";
import { forgetUnsavedOf } from "@/shared/lib/page-lifecycle/askBeforeLeaving";
import { exactId, id, number, type Parsed, record, whole } from "@/shared/lib/wire/record";
import { bridgeCache } from "./cache";
import { unsavedBridge } from "./stores";

// What the viewer's own topic tells of bridges.

interface Place {
  client: QueryClient;
  teamId: string;
}

export type BridgeUnreadChanged = Parsed<typeof parseBridgeUnreadChanged>;
export const parseBridgeUnreadChanged = record({
  bridgeId: id("bridge_id"),
  dialogId: exactId("external_thread_id"),
  unread: count("unread_messages_count"),
  bridgeUnread: count("bridge_unread_messages_count").orNull,
  lastActivityAt: number("last_activity_at").orNull,
});

export function applyBridgeUnread({ client, teamId }: Place, news: BridgeUnreadChanged): void {
  const { bridgeId, unread, bridgeUnread, lastActivityAt: activeAt } = news;
  tellBridge(client, { teamId }, bridgeId, { unread: bridgeUnread ?? undefined, activeAt });
  tellBridgeDialog({ teamId }, news, { unread, activeAt });
}

/** Of chats and streams the same event tells too: those have no bridge. */
export const parseBridgeMuted = record({
  bridgeId: id("bridge_id"),
  mutedUntil: number("muted_until_date").orNull,
});

export function applyBridgeMuted(
  { client, teamId }: Place,
  { bridgeId, mutedUntil }: Parsed<typeof parseBridgeMuted>,
): void {
  bridgeCache.setMutedUntil(client, bridgeId, mutedUntil);
  teamOverviewCache.applyBridgePatch(client, { teamId }, bridgeId, { mutedUntil });
}

/** `role` null: the viewer isn't in it any more. Without one nothing can be concluded. */
export const parseBridgeMembershipChanged = record({
  bridgeId: id("bridge_id"),
  role: whole(({ role }) => (role === null ? null : readMemberRole(role))),
});

/** Gives the bridge that has gone from the lists, so that the user can be told. */
export function applyBridgeMembership(
  { client, teamId }: Place,
  { bridgeId, role }: Parsed<typeof parseBridgeMembershipChanged>,
): { name: string | null } | null {
  const team = { teamId };
  if (role !== null) {
    // The overview lacks the bridge's row, or tells the old role.
    teamOverviewCache.refetchSoon(client, team);
    void bridgeCache.refetchBridgeNow(client, bridgeId);
    return null;
  }
  const isListed = teamOverviewCache.hasBridgeRow(client, team, bridgeId);
  const name = teamOverviewCache.readBridgeName(client, team, bridgeId);
  teamOverviewCache.removeBridgeRow(client, team, bridgeId);
  bridgeCache.removeBridge(client, bridgeId);
  forgetUnsavedOf(unsavedBridge(teamId, bridgeId));
  return isListed ? { name } : null;
}
