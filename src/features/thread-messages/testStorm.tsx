import { QueryClient, QueryClientProvider, useQueryClient } from "@tanstack/react-query";
import { useCallback, useRef } from "react";
import { createRoot } from "react-dom/client";
import WebSocket from "ws";
import {
  isPaginationInFlight,
  safeInvalidateThreadMessages,
  setPaginationInFlight,
  shouldRefetchThreadOnFocus,
} from "@/entities/messages/pagination";
import { mapDtoToThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { raceWithSignal } from "@/shared/lib/async/abort";
import { clearDeliveryCursors } from "@/shared/lib/realtime/deliveryCursors";
import { disconnectAllTeamSockets, setTeamSocketTokenRefresher } from "@/shared/lib/realtime/teamSockets";
import { configureWithTeamToken } from "@/shared/lib/session/withTeamToken";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import type { RunningService } from "../../../service/start.ts";
import { pickThreadAdapter } from "./adapter";
import { type MarkMessagesRead, useMarkMessagesRead } from "./useMarkMessagesRead";
import { useReactionBatcher } from "./useReactionBatcher";
import { useReconcileTicker } from "./useReconcileTicker";
import { useThreadConvergence } from "./useThreadConvergence";
import { useThreadMessagePages } from "./useThreadMessagePages";

/** A client waits long before it tries again, or looks whether it has missed something. Here time runs faster. */
const SPEED = 20;
const STEPS = 60;
const STALL_MS = 3000;
const LONGEST_RECOVERY_MS = 200_000;
const EMOJI = ["👍", "🔥", "🥧"];
const WRITERS = ["owner", "member", "kira"];
const adapter = pickThreadAdapter("chat");

interface Person {
  name: string;
  token: string;
  /** What is on the screen. */
  messages: ThreadMessage[];
  markRead: MarkMessagesRead;
  readAll: () => Promise<boolean>;
  show: (isOpen: boolean) => void;
  leave: () => void;
}

/**
 * Two people have one chat open. While they and a third person write, correct, delete, react and read, their
 * connections suffer all that can happen to connections. When it is over, both must see exactly what the service
 * knows. Throws with the story of the storm when somebody doesn't.
 */
export async function runStorm(service: RunningService, seed: number): Promise<void> {
  const restore = replaceGlobals(service.url);
  const story: string[] = [];
  const people: Person[] = [];
  try {
    const { keys } = (await service.control("POST", "/reset")) as { keys: Record<string, { id: string }> };
    const chatId = keys.team?.id ?? "";
    const writers = new Map(WRITERS.map((name) => [keys[name]?.id ?? "", name]));
    const place = { chatId, writers };
    const signIn = async (name: string) => {
      const { access } = (await service.control("POST", "/session", { user: name })) as { access: string };
      return access;
    };
    configureWithTeamToken({
      fetchTeamToken: async (name) => people.find((person) => person.name === name)?.token ?? "",
      fetchTeamTokenFresh: signIn,
      invalidateTeamToken() {},
      onTokenRefreshed(name, token) {
        for (const person of people) if (person.name === name) person.token = token;
      },
    });
    setTeamSocketTokenRefresher(signIn);
    for (const name of ["owner", "member"]) people.push(openChat(name, await signIn(name), chatId));
    await until(() => people.every(({ messages }) => messages.length > 0));

    const chance = random(seed);
    const deeds = listDeeds(service, place, people, chance);
    for (let step = 0; step < STEPS; step++) {
      const [name, run] = pick(deeds, chance);
      story.push(name);
      await run();
      if (chance() < 0.7) await sleep(chance() * 1200);
    }

    await service.control("DELETE", "/rules");
    await expectTruth(service, place, people);
  } catch (error) {
    throw new Error(`Storm ${seed}: ${story.join(", ")}`, { cause: error });
  } finally {
    for (const person of people) person.leave();
    disconnectAllTeamSockets();
    clearDeliveryCursors();
    restore();
  }
}

type Chance = () => number;
type Deed = readonly [name: string, run: () => unknown];

interface Wire {
  id: string;
  author: { user_id: string } | null;
}

/** What people do, and what happens to their connections. */
function listDeeds(
  { control }: RunningService,
  { chatId, writers }: Place,
  people: readonly Person[],
  chance: Chance,
): Deed[] {
  const topic = topicOf(chatId);
  const path = `/client-api/chats/${chatId}/messages`;
  const someone = () => pick([...writers.values()], chance);
  const victim = () => ({ user: pick(people, chance).name });
  const write = (count: number, silent = false) =>
    // Two in the same millisecond could not be told apart by their time.
    control("POST", "/messages", { thread: chatId, user: someone(), count, silent, every_ms: 2 });
  const push = (user: string, event: string, payload: object) =>
    control("POST", `/as/${user}/push`, { topic, event, payload });
  const anyMessage = async () =>
    pick(((await control("GET", `/as/owner${path}?limit=15`)) as { messages: Wire[] }).messages, chance);
  const ownMessage = async (run: (url: string) => unknown) => {
    const { id, author } = await anyMessage();
    const writer = writers.get(author?.user_id ?? "");
    if (writer) await run(`/as/${writer}${path}/${id}`);
  };
  const disturb = (deed: string, more?: object) =>
    control("POST", "/topics", { topic, ...victim(), do: deed, ...more });
  const close = (how: object, who = victim()) => control("POST", "/sockets/close", { ...who, ...how });
  const stalledUntil = new Map<string, number>();
  const stall = async (how: string, who = victim()) => {
    // A line that is stalled twice at once loses what waits in it, which no line does.
    if (Date.now() < (stalledUntil.get(who.user) ?? 0)) return;
    stalledUntil.set(who.user, Date.now() + STALL_MS + 500);
    const stalling = new Map<string, unknown>([
      ["user", who.user],
      ["for_ms", STALL_MS],
      ["then", how],
    ]);
    await control("POST", "/sockets/stall", Object.fromEntries(stalling));
  };
  const spoil = (outcome: object) => control("POST", "/rules", { method: "GET", path, ...outcome });

  return [
    ["write", () => write(1)],
    ["write", () => write(1)],
    ["write much", () => write(2 + Math.floor(chance() * 4))],
    ["write unheard", () => write(1, true)],
    ["correct", () => ownMessage((url) => control("PATCH", url, { text: `Исправлено ${chance()}` }))],
    ["delete", () => ownMessage((url) => control("DELETE", url))],
    ...["add", "add", "remove"].map(
      (change): Deed => [
        `${change} a reaction`,
        async () => {
          const { id } = await anyMessage();
          await push(someone(), `${change}_message_reaction`, { id, reaction: pick(EMOJI, chance) });
        },
      ],
    ),
    ["read", async () => push("kira", "read_message", { ids: [(await anyMessage()).id] })],
    ["see", () => void pick(people, chance).readAll()],
    [
      "look elsewhere",
      () => {
        const { show } = pick(people, chance);
        show(false);
        setTimeout(() => show(true), chance() * 8000);
      },
    ],

    ["cut the line", () => close({ abrupt: true })],
    ["close the line", () => close({ code: 1000 })],
    [
      "revoke the token",
      async () => {
        const who = victim();
        await control("POST", "/tokens", { ...who, access: "revoke" });
        await close({ code: 1008, reason: "token expired" }, who);
      },
    ],
    ["keep off", () => control("POST", "/sockets/refuse", { for_ms: 2000, how: "close" })],
    ["stall the line", () => stall("deliver")],
    [
      "lose the line unnoticed",
      async () => {
        const who = victim();
        await stall("lose", who);
        await sleep(2000);
        await close({ abrupt: true }, who);
      },
    ],
    ["swap events", () => void swaps.add(topic)],
    ["restart the service", () => control("POST", "/restart", { down_ms: 1000 })],
    ["skip", () => disturb("skip", { n: 1 + Math.floor(chance() * 3) })],
    ["repeat", () => disturb("repeat")],
    ["count anew", () => disturb("restart")],
    ["forget", () => disturb("forget")],
    ["end the topic", () => disturb(pick(["close", "error", "lost"], chance))],
    ["delay an answer", () => spoil({ delay_ms: 3000 })],
    ["fail", () => spoil({ status: 503 })],
    ["drop an answer", () => spoil({ drop: true })],
  ];
}

/** Until both screens show what the service knows, or long enough for each of the client's remedies. */
async function expectTruth({ control }: RunningService, { chatId }: Place, people: readonly Person[]) {
  const read = async (): Promise<string[]> => {
    const answer = await control("GET", `/as/owner/client-api/chats/${chatId}/messages?limit=200`);
    const { messages } = answer as { messages: unknown[] };
    return messages.map((message) => describe(mapDtoToThreadMessage(message, chatId))).reverse();
  };
  const differences = async () => {
    const truth = await read();
    return people.flatMap(({ name, messages }) => {
      const shown = messages.map(describe);
      const missing = truth.filter((line) => !shown.includes(line)).map((line) => `  missing ${line}`);
      const wrong = shown.filter((line) => !truth.includes(line)).map((line) => `  wrong   ${line}`);
      const isSame = truth.join("\n") === shown.join("\n");
      return isSame ? [] : [`${name} sees something else:`, ...missing, ...wrong];
    });
  };
  const readAll = () => Promise.all(people.map((person) => person.readAll()));
  await until(async () => (await readAll()).every(Boolean) && (await differences()).length === 0).catch(
    async () => {
      throw new Error((await differences()).join("\n") || "Not everything could be marked as read");
    },
  );
}

function describe({ id, sequence, text, reactions, reads }: ThreadMessage): string {
  const given = reactions.map(({ reaction, userId }) => `${reaction}${userId}`).sort();
  return `#${sequence} ${id} "${text}" ${given} read by ${reads.map(({ userId }) => userId).sort()}`;
}

interface Place {
  chatId: string;
  /** Their names by their ids. */
  writers: ReadonlyMap<string, string>;
}

const topicOf = (chatId: string) => `chats:thread:${chatId}:messages`;

function openChat(name: string, token: string, chatId: string): Person {
  const client = new QueryClient();
  const root = createRoot(document.createElement("div"));
  let isGone = false;
  const person: Person = {
    ...{ name, token, messages: [] },
    markRead: async () => false,
    readAll: () => person.markRead(person.messages.map(({ id }) => id)),
    show(isOpen) {
      if (isGone) return;
      root.render(
        <QueryClientProvider client={client}>
          {isOpen && <Chat person={person} chatId={chatId} />}
        </QueryClientProvider>,
      );
    },
    leave() {
      isGone = true;
      root.unmount();
    },
  };
  person.show(true);
  return person;
}

/** Each has a workspace of his own name: the service has only one, and knows people by their tokens. */
function Chat({ person, chatId }: { person: Person; chatId: string }) {
  const queryClient = useQueryClient();
  const teamId = asTeamId(person.name);
  const buildScope = useCallback(
    (id: unknown) => (id ? { teamId, threadId: toThreadId(id), streamId: null } : null),
    [teamId],
  );
  const isPaginating = useCallback((id: string | number) => isPaginationInFlight(teamId, id), [teamId]);
  const place = { teamId, chatId, adapter, buildScope, isPaginationInFlight: isPaginating };
  const lastReactionEventAtRef = useRef(0);
  const pendingParamsRef = useRef(new Map<string, unknown>());

  const pages = useThreadMessagePages(
    { ...place, threadId: chatId, accessEnabled: true, pendingParamsRef },
    {
      viewerId: null,
      shouldRefetchOnFocus: (query) => shouldRefetchThreadOnFocus(teamId, chatId, query),
      shouldRefetchOnReconnect: () => true,
      setPaginationInFlight: (id, isOn) => setPaginationInFlight(teamId, id, isOn),
      isPaginationInFlight: isPaginating,
      disabledQueryKey: ["thread-messages"],
    },
  );
  const { runConvergence, ...connection } = useThreadConvergence(
    {
      ...{ ...place, token: person.token, accessEnabled: true, viewerId: null },
      resolveNotificationType: () => null,
    },
    {
      ...pages,
      ...useReactionBatcher(place),
      ...{ lastReactionEventAtRef, isPaginationInFlight: isPaginating },
      safeInvalidate: (threadId, reason, refetchType) =>
        safeInvalidateThreadMessages({ queryClient, teamId, threadId, reason, refetchType }),
    },
  );
  useReconcileTicker({
    ...{ ...place, enabled: true, lastReactionEventAtRef },
    runDifferenceCatchup: (id, reason) =>
      runConvergence(id, reason, { escalateOnFailure: false, softTooFarBehind: true }),
  });
  person.markRead = useMarkMessagesRead({ threadId: chatId, adapter }, connection).markMessagesRead;
  person.messages = pages.messages;
  return null;
}

/** The topics whose next event comes after the one that follows it. */
const swaps = new Set<string>();

class SwappingSocket extends WebSocket {
  #late: unknown[] | undefined;

  override emit(name: string | symbol, ...args: unknown[]): boolean {
    if (name !== "message") return super.emit(name, ...args);
    const text = String(args[0]);
    const topic = text.includes("__delivery_seq") && [...swaps].find((swapped) => text.includes(swapped));
    if (topic && !this.#late) {
      swaps.delete(topic);
      this.#late = args;
      return true;
    }
    const late = this.#late;
    this.#late = undefined;
    const isHeard = super.emit(name, ...args);
    return late ? super.emit(name, ...late) : isHeard;
  }
}

/** Leads the client to the service, and lets time run faster for both. */
function replaceGlobals(serviceUrl: string): () => void {
  const { fetch, setTimeout, setInterval, WebSocket: PageSocket } = globalThis;
  const { now } = Date;
  const start = now();
  const socketOrigin = serviceUrl.replace("http", "ws");
  Date.now = () => Math.floor(start + (now() - start) * SPEED);
  Object.assign(globalThis, {
    setTimeout: (run: () => void, ms = 0, ...args: []) => setTimeout(guard(run), ms / SPEED, ...args),
    setInterval: (run: () => void, ms = 0, ...args: []) => setInterval(guard(run), ms / SPEED, ...args),
    fetch: (path: string, { method, headers, body, signal }: RequestInit = {}) =>
      raceWithSignal(fetch(serviceUrl + path, { method, headers, body }), signal),
    WebSocket: class extends SwappingSocket {
      constructor(url: string) {
        const { pathname, search } = new URL(url, location.href);
        super(socketOrigin + pathname + search);
      }
    },
  });
  return () => {
    Date.now = now;
    Object.assign(globalThis, { fetch, setTimeout, setInterval, WebSocket: PageSocket });
  };
}

/** A browser goes on after a timer that has failed; Node.js would end. */
const guard =
  (run: (...args: []) => void) =>
  (...args: []) => {
    try {
      run(...args);
    } catch (error) {
      console.error(error);
    }
  };

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Gives up after the longest time that the client takes to find out by itself. */
async function until(isDone: () => unknown): Promise<void> {
  for (let waited = 0; waited < LONGEST_RECOVERY_MS; waited += 500) {
    if (await isDone()) return;
    await sleep(500);
  }
  throw new Error("It took too long");
}

function pick<T>(items: readonly T[], chance: Chance): T {
  const item = items[Math.floor(chance() * items.length)];
  if (item === undefined) throw new Error("There is nothing to choose from");
  return item;
}

/** Numbers between 0 and 1, the same for the same seed. */
function random(seed: number): Chance {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}
