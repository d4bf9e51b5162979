/*
 * Runs the bindings against the test service and checks which people the call store holds for a
 * chat. A test signs in, opens a window with its own query client and router, and then lets others
 * act in calls through `control`. Since news travels over a real subscription, each check waits
 * until the store or the service's list of sockets agrees.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { createMemoryRouter, RouterProvider } from "react-router";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useCallInviteStatusStore } from "@/entities/call-invites/statusStore";
import { getCallEntry } from "@/entities/calls/changes";
import { useCallStore } from "@/entities/calls/store";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { setCurrentContour } from "@/shared/config/contours";
import { acquireTeamSocket, disconnectAllTeamSockets } from "@/shared/lib/realtime/teamSockets";
import { teamTokenKey } from "@/shared/lib/session/useTeamTokenQuery";
import { serveTests } from "@/shared/lib/testService";
import { TeamCallBindings } from "./TeamCallBindings";

const { control, place, signIn } = serveTests();
/**
 * Makes a named user do something in a chat's call from the service's side, past the window under
 * test.
 */
const inCall = (thread: string, deed: object) => control("POST", `/calls/${thread}`, { ...deed });

/** Who is in a call, as lists show it. */
const peopleIn = (thread: string) =>
  getCallEntry({ teamId: "default", threadId: place(thread).id })?.participants.map(({ name }) => name);
/**
 * Undefined stands for no call at all, which is not the same as a call with an empty list.
 */
const shows = (thread: string, people: string[] | undefined) =>
  vi.waitFor(() => expect(peopleIn(thread)).toEqual(people));
/**
 * Asks the service and not the window, so that it proves the subscription has really arrived
 * there, or has been dropped.
 */
const isHeard = (topic: string, isIt = true) =>
  vi.waitFor(async () => {
    const sockets = (await control("GET", "/sockets")) as { topics: string[] }[];
    expect(sockets.some(({ topics }) => topics.includes(topic))).toBe(isIt);
  });

let token: string;
/**
 * Set by openWindow, so it can't be called before.
 */
let goTo: (path: string) => Promise<void>;

/**
 * Loads the overview too, because TeamCalls picks the streams to hear from it.
 */
function Window() {
  useTeamOverview("default");
  return <TeamCallBindings teamId="default" />;
}

async function openWindow(contour: string | null = null): Promise<void> {
  setCurrentContour(contour);
  const router = createMemoryRouter([{ path: "*", element: <Window /> }]);
  goTo = (path) => router.navigate(path);
  const client = new QueryClient();
  // Laid in the cache before the first render, so that the bindings find the token of this
  // sign-in.
  client.setQueryData(teamTokenKey("default"), token);
  const root = createRoot(document.createElement("div"));
  root.render(
    <QueryClientProvider client={client}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
  // Only when both topics are heard may a test go on: what is told earlier would have no listener.
  await isHeard("team:user");
  await isHeard("chats:user");
  // Sockets and contour outlive the React root, and would reach into the next test.
  onTestFinished(() => {
    root.unmount();
    disconnectAllTeamSockets();
    setCurrentContour(null);
  });
}

beforeEach(async () => {
  // The store is shared by the whole module, so calls of the test before would still be in it.
  useCallStore.setState(useCallStore.getInitialState());
  token = await signIn();
  await inCall("calling", { do: "end" });
});

test.each(["ru-test", "legacy"])("a chat's call is followed wherever the user is (%s)", async (contour) => {
  await openWindow(contour);
  await inCall("team", { do: "start", user: "ilya" });
  await shows("team", ["Илья"]);
  await inCall("team", { do: "invite", user: "sofya" });
  await inCall("team", { do: "join", user: "kira" });
  await shows("team", ["Илья", "Кира"]);
  // The call that the user himself is in would show her as called there.
  expect(useCallInviteStatusStore.getState().statuses).toEqual({});
  await inCall("team", { do: "end" });
  await shows("team", undefined);
});

test("whoever has left a call while the page was starting is in it no more", async () => {
  await inCall("team", { do: "start", user: "ilya" });
  await inCall("team", { do: "join", user: "owner" });
  // Listens before there is a window, to know when the snapshots have been sent with the owner
  // still in the call.
  const socket = acquireTeamSocket("default", token);
  const told: string[] = [];
  for (const topic of ["team:user", "chats:user"]) {
    socket.subscribe(topic, ({ event }) => told.push(`${topic} ${event}`));
  }
  const snapshots = ["team:user call_states_snapshot", "chats:user call_states_snapshot"];
  await vi.waitFor(() => expect(told).toEqual(expect.arrayContaining(snapshots)));
  // The leave comes after the snapshots and before the window opens. If the window took the
  // snapshots for the last word, it would show the owner next to Илья.
  await inCall("team", { do: "leave", user: "owner" });
  await vi.waitFor(() => expect(told).toContain("chats:user call_user_left"));
  await openWindow();
  await shows("team", ["Илья"]);
});

test("a stream is heard while somebody calls there, or while it is open", async () => {
  await openWindow();
  const stream = `team:stream:${place("dev").id}`;
  await inCall("related", { do: "start", user: "timur" });
  await shows("related", ["Тимур"]);
  await inCall("related", { do: "join", user: "mikhail" });
  await shows("related", ["Тимур", "Михаил"]);
  await inCall("related", { do: "end" });
  await shows("related", undefined);
  // With its call over and the stream not open, nothing asks for the topic any more.
  await isHeard(stream, false);

  // The path alone makes it the open stream, with no call there.
  await goTo(`/teams/${place("dev").id}`);
  await isHeard(stream);
});
