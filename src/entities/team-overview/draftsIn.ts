import type { TeamOverviewSnapshot } from "./records";

/** Services that keep no drafts leave the field out. */
export function draftsIn({ chats, streams, guestThreads = [] }: TeamOverviewSnapshot) {
  const inStreams = streams.flatMap(({ id: streamId, unreadThreads = [] }) =>
    unreadThreads.map((thread) => ({ ...thread, streamId })),
  );
  return [
    ...chats.map(({ id, state }) => ({ target: { kind: "chat", id } as const, draft: state?.draft })),
    ...[...inStreams, ...guestThreads].map(({ id, streamId, state }) => ({
      target: { kind: "thread", id, streamId } as const,
      draft: state?.draft,
    })),
  ].flatMap(({ target, draft }) => (draft === undefined ? [] : { target, draft }));
}
