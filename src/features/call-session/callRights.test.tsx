/*
 * Checks who steers the calls of a group and which telephone controls a call offers. Hooks need a
 * component, so readOnPage renders a small Reader and hands back what the hook returned last. The
 * tests fill the query cache by hand under the keys that the hooks read, and no request is ever
 * answered, so the seeded data decides the result.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import type { CallEntry } from "@/entities/calls/store";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { threadDetailsCache } from "@/entities/threads/cache";
import { normalizeThreadDetails } from "@/entities/threads/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import type { CallSession } from "./callSession";
import { useCallTelephonyControls } from "./useCallTelephonyControls";
import { useIsPlaceAdmin } from "./useIsPlaceAdmin";

/**
 * The ids must agree with the seeded data: team "1" is in the key of the models, thread "5" in the
 * chat details.
 */
const place = { teamId: "1", threadId: "5", streamId: null, kind: "chat" } as const;

interface ReaderProps<Read> {
  useRead: () => Read;
  onRead: (read: Read) => void;
}

function Reader<Read>({ useRead, onRead }: ReaderProps<Read>) {
  // Reports during rendering, so each render leaves its value with the mock.
  onRead(useRead());
  return null;
}

async function readOnPage<Read>(client: QueryClient, useRead: () => Read): Promise<Read | undefined> {
  // The promise never settles: a refetch can neither replace the seeded data nor turn it into an
  // error.
  vi.stubGlobal("fetch", () => new Promise(() => {}));
  const onRead = vi.fn<(read: Read) => void>();
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Reader useRead={useRead} onRead={onRead} />
    </QueryClientProvider>,
  );
  // The last render counts, as earlier ones may have come before the hook settled.
  return onRead.mock.lastCall?.[0];
}

// The third value is the expected answer. A chat whose members carry no role at all lets anybody
// steer, while a chat that isn't loaded lets nobody.
test.each([
  ["an owner", { users: [{ id: 50012, role: "OWNER" }] }, true],
  ["a member", { users: [{ id: 50012, role: "USER" }] }, false],
  ["anybody where nobody has a role", { users: [{ id: 50012 }] }, true],
  ["nobody before the chat is known", null, false],
])("the calls of a group are steered by %s", async (_, chat, isAdmin) => {
  useViewerStore.setState({ viewer: { uuid: "me" as PersonId, name: "Анна", authMethods: [] } });
  const client = new QueryClient();
  // Links the viewer's uuid "me" to member number 50012, the number under which the chat lists his
  // role.
  const overview = parseTeamOverview({ data: { users: [{ id: 50012, uuid: "me", name: "Анна" }] } });
  client.setQueryData(teamOverviewCache.keys.snapshot(place), overview);
  const details = chat && normalizeThreadDetails({ id: 5, type: "GROUP_CHAT", title: "Обеды", ...chat }, "5");
  // For the null case nothing is put into the cache, so the details stay unknown.
  if (details) client.setQueryData(threadDetailsCache.keys.details(place), details);
  expect(await readOnPage(client, () => useIsPlaceAdmin(place))).toBe(isAdmin);
});

/**
 * A participant who came by phone; the cases below expect digits to be offered with him and not
 * without him.
 */
const phone = { id: "sip_7", name: "+7 900" };
const call: CallEntry = {
  threadId: "5",
  domain: "team",
  participants: [phone],
  isConnected: true,
  createdAt: 0,
};

// The second value is the state of the list of models, the third changes the call, the last is
// what must be offered; null means no controls at all.
test.each([
  ["has no administration of calls", "unsupported", {}, null],
  ["has lost only its list of models", "down", {}, { canSendDigits: true, isTranscribing: false }],
  ["is left for a personal chat", "down", { domain: "global" as const }, null],
  ["speaks with no phone", "down", { participants: [] }, { canSendDigits: false }],
])("what a call offers where the workspace %s", async (_, is, change, offered) => {
  const client = new QueryClient();
  client.setQueryData(["call-transcription-models", "1"], { is });
  // Holds just these two fields; the cast hides that the others are missing, so a hook that comes
  // to read more needs them added here.
  const session = { callSession: { ...call, ...change }, isCallConnected: true } as CallSession;
  const options = { ...place, session, canModerate: true, isPlaceAdmin: false };
  const controls = await readOnPage(client, () => useCallTelephonyControls(options));
  // toMatchObject compares the named fields and lets others be. Ending for everyone is expected to
  // be off, with isPlaceAdmin false.
  if (offered) expect(controls).toMatchObject({ ...offered, canEndForEveryone: false });
  else expect(controls).toBeNull();
});

test.each([true, false])(
  "a call is filmed only where its chat has calls filmed (%s)",
  async (canRecordVideo) => {
    const client = new QueryClient();
    client.setQueryData(["call-transcription-models", "1"], { is: "down" });
    const chat = { id: 5, type: "GROUP_CHAT", is_call_video_recording: canRecordVideo };
    // The flag passes through normalizeThreadDetails as it would from the service, so its wire
    // name is tested too.
    client.setQueryData(threadDetailsCache.keys.details(place), normalizeThreadDetails(chat, "5"));
    const session = { callSession: call, isCallConnected: true } as CallSession;
    const options = { ...place, session, canModerate: true, isPlaceAdmin: false };
    expect(await readOnPage(client, () => useCallTelephonyControls(options))).toMatchObject({
      canRecordVideo,
    });
  },
);
