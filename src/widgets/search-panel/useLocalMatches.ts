import { useMemo } from "react";
import { useDialogsOfBridges } from "@/entities/bridges/queries";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useViewerUuid } from "@/entities/users/viewerStore";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import type { AnyPersonId } from "@/shared/lib/wire/ids";

/** What this device knows already, so that it is there with the first letter. */
export function useLocalMatches(teamId: string | null, query: string) {
  const { items } = useSidebarItems(teamId, null);
  const users = useTeamOverview(teamId).data?.users;
  const viewerId = useViewerUuid();
  const bridges = useMemo(() => items.filter(({ kind }) => kind === "bridge"), [items]);
  const dialogs = useDialogsOfBridges(
    teamId,
    bridges.map(({ id }) => id),
    { enabled: query !== "" },
  );
  // Thousands of names are compared: only when one of these changes.
  return useMemo(() => {
    if (!query) return { people: [], streams: [], chats: [], bridges: [], dialogs: [] };

    // The first of several is the one that the list shows on top.
    const chatOfPerson = new Map<AnyPersonId | null | undefined, SidebarItem>(
      items.toReversed().map((item) => [item.peerUserId, item]),
    );
    const found = items.filter(({ title }) => matchesSearchText(title, query));
    return {
      people: (users ?? [])
        .filter(({ id, uuid, name }) => (uuid ?? id) !== viewerId && matchesSearchText(name, query))
        .map((person) => ({
          ...person,
          /** The one with the viewer. */
          chat: chatOfPerson.get(person.uuid ?? person.id),
        })),
      streams: found.filter(({ kind }) => kind === "stream"),
      chats: found.filter(({ kind }) => kind === "chat" || kind === "thread"),
      bridges: found.filter(({ kind }) => kind === "bridge" || kind === "bridgeThread"),
      /** They have no row of their own in the list. */
      dialogs: bridges.flatMap((bridge, index) =>
        (dialogs[index] ?? [])
          .filter(({ title }) => matchesSearchText(title, query))
          .filter(({ id }) => !found.some((row) => row.bridgeId === bridge.id && row.externalThreadId === id))
          .map((dialog) => ({ ...dialog, bridge })),
      ),
    };
  }, [items, bridges, dialogs, users, viewerId, query]);
}
