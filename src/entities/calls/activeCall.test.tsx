import { QueryClientProvider } from "@tanstack/react-query";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, test } from "vitest";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { queryClient } from "@/shared/lib/query/queryClient";
import type { PersonId } from "@/shared/lib/wire/ids";
import { useActiveCall, useViewerCallAudioState } from "./activeCall";
import { type CallEntry, type CalledThread, callKey, useCallStore } from "./store";

let shown: Partial<ReturnType<typeof useViewerCallAudioState>> & { threadId?: string };

function Dock({ except }: { except?: CalledThread }) {
  const call = useActiveCall(except);
  shown = { threadId: call?.threadId, ...useViewerCallAudioState(call) };
  return null;
}

function readActiveCall(except?: CalledThread) {
  const root = createRoot(document.createElement("div"));
  flushSync(() =>
    root.render(
      <QueryClientProvider client={queryClient}>
        <Dock except={except} />
      </QueryClientProvider>,
    ),
  );
  root.unmount();
  return shown;
}

const ANNA = { id: "user:1", name: "Анна", isMuted: true };
const KIRA = { id: "user:2", name: "Кира" };
const call = (threadId: string, change: Partial<CallEntry>): CallEntry => ({
  threadId,
  participants: [KIRA],
  isConnected: false,
  createdAt: 0,
  domain: "team",
  teamId: "home",
  ...change,
});
const show = (...calls: CallEntry[]) =>
  useCallStore.setState({ calls: Object.fromEntries(calls.map((one) => [callKey(one), one])) });

/** Anna has another number in each workspace, and hers at home is Kira's at work. */
const NUMBERS = { home: { anna: "1", kira: "2" }, work: { anna: "2", kira: "1" } };

beforeEach(() => {
  useViewerStore.setState({ viewer: { uuid: "anna" as PersonId, name: "Анна", authMethods: [] } });
  useTeamsStore.setState({ activeWorkspaceId: "home" });
  for (const [teamId, numbers] of Object.entries(NUMBERS)) {
    const users = Object.entries(numbers).map(([uuid, id]) => ({ id, uuid }));
    queryClient.setQueryData(teamOverviewCache.keys.snapshot({ teamId }), { users });
  }
});

test("the user is in the call that he entered last, and in none of others or on the phone", () => {
  show(call("5", { createdAt: 9 }), call("6", { isConnected: true, createdAt: 8, domain: "sip" }));
  expect(readActiveCall().threadId).toBeUndefined();
  show(
    call("7", { isConnected: true, createdAt: 1, connectedAt: 3 }),
    call("8", { pendingJoin: true, createdAt: 5 }),
    call("9", { participants: [KIRA, ANNA], createdAt: 4 }),
  );
  expect(readActiveCall().threadId).toBe("8");
});

test.each<[string, Partial<CallEntry>, boolean]>([
  ["others have", {}, false],
  ["he is in here", { isConnected: true }, true],
  ["runs in the call window", { hasWindowRoster: true }, true],
  ["he is in on another device", { participants: [KIRA, ANNA] }, true],
  ["is a phone line", { isConnected: true, domain: "sip" }, false],
  ["he is called into", { isConnected: true, threadId: "5" }, false],
])("whether another call keeps him busy that %s", (_, change, isBusy) => {
  show(call("9", change));
  expect(readActiveCall({ teamId: "home", threadId: "5" }).threadId !== undefined).toBe(isBusy);
});

test("whether he is heard is known for sure only from the call window", () => {
  show(call("7", { participants: [ANNA] }));
  expect(readActiveCall()).toMatchObject({ isMicMuted: true, isAudioMuted: false, isKnown: false });
  show(call("7", { participants: [ANNA], hasWindowRoster: true }));
  expect(readActiveCall().isKnown).toBe(true);
});

test("a call goes on while the user looks at another workspace", () => {
  useTeamsStore.setState({ activeWorkspaceId: "work" });
  show(call("7", { participants: [KIRA] }));
  expect(readActiveCall().threadId).toBeUndefined();
  show(call("7", { participants: [ANNA, KIRA], hasWindowRoster: true }));
  expect(readActiveCall()).toMatchObject({ threadId: "7", isMicMuted: true, isKnown: true });
});
