import { type Channel, Socket } from "phoenix";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import WebSocket from "ws";
import { type RunningService, start } from "./start.ts";

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });

type Json = Record<string, unknown>;
interface Told {
  event: string;
  payload: Json;
}

let service: RunningService;
let keys: Record<string, { id: string }>;
const sockets: Socket[] = [];
const idOf = (key: string) => keys[key]?.id ?? "";

beforeAll(async () => {
  service = await start();
});
beforeEach(async () => {
  for (const socket of sockets.splice(0)) socket.disconnect();
  ({ keys } = (await service.control("POST", "/reset")) as { keys: typeof keys });
});
afterAll(() => service.stop());

const as = (user: string, method: string, path: string, body: Json = {}) =>
  service.control(method, `/as/${user}/client-api${path}`, body) as Promise<Json>;
const act = (thread: string, deed: Json) =>
  service.control("POST", `/calls/${thread}`, deed) as Promise<Json>;
const pass = (ms: number) => service.control("POST", "/clock", { advance: ms });

function connect(token: string): Socket {
  const socket = new Socket(`${service.url.replace("http", "ws")}/client-ws`, {
    transport: WebSocket,
    params: { token, device_id: "one" },
  });
  sockets.push(socket);
  socket.connect();
  return socket;
}

async function signIn(user: string): Promise<Socket> {
  const { access } = (await service.control("POST", "/session", { user })) as { access: string };
  return connect(access);
}

const answerOf = (push: ReturnType<Channel["push"]>) =>
  new Promise<Json>((resolve, reject) => {
    push.receive("ok", resolve).receive("error", ({ reason }) => reject(new Error(reason)));
  });

/** Joins a topic and keeps what is told there. */
async function listen(socket: Socket, topic: string) {
  const told: Told[] = [];
  const channel = socket.channel(topic);
  channel.onMessage = (event, payload) => {
    if (event.startsWith("call_")) told.push({ event, payload });
    return payload;
  };
  await answerOf(channel.join());
  const last = (event: string) => told.findLast((one) => one.event === event)?.payload;
  const push = (event: string, payload: Json = {}) => answerOf(channel.push(event, payload));
  return { told, last, push };
}

const callCard = async (chat: string) => {
  const { messages } = (await as("owner", "GET", `/chats/${chat}/messages?limit=5`)) as { messages: Json[] };
  const message = messages.find(({ type }) => type === "call") as
    | { text: string; activity_info: { new_data: Json & { files: Json[] } } }
    | undefined;
  return { text: message?.text, ...message?.activity_info.new_data };
};

test("Kira calls, is answered, and hangs up after a while", async () => {
  // Kira would speak before a busy machine begins to write it down.
  await service.control("POST", "/clock", { frozen: true });
  const anna = await signIn("owner");
  const own = await listen(anna, "chats:user");
  const chat = await listen(anna, `chats:thread:${idOf("kira-chat")}`);
  expect(chat.told).toMatchObject([
    { event: "call_states_snapshot", payload: { scope: "thread", call: null } },
  ]);

  await service.control("PUT", "/script", { answers: true });
  await as("owner", "POST", "/chats/kira-chat/messages", { text: "Позвони мне" });
  await pass(1000);
  await vi.waitFor(() => expect(own.last("call_invite")).toMatchObject({ title: "Кира", contour: "chat" }));
  const { call_id } = own.last("call_invite") ?? {};
  expect(await callCard("kira-chat")).toMatchObject({ call_id, status: "active", text: "Звонок идёт" });

  const accepted = await as("owner", "POST", "/calls/kira-chat/accept", { call_id });
  const thread_id = idOf("kira-chat");
  const joined = await chat.push("call_join", { thread_id });
  expect(joined).toMatchObject({ room_name: accepted.room_name, ws_url: service.url.replace("http", "ws") });
  expect(joined.token).toEqual(expect.any(String));
  await vi.waitFor(() => {
    expect(own.last("call_invite_cancelled")).toMatchObject({ call_id, reason: "answered" });
    const users = [{ name: "Кира" }, { name: "Анна" }];
    expect(chat.last("call_user_joined")).toMatchObject({ call_id, users });
  });
  await chat.push("call_recording_start", { thread_id, kind: "video" });
  await chat.push("call_transcription_start", { thread_id });

  await pass(1000);
  await pass(30_000);
  await vi.waitFor(() => expect(chat.last("call_user_left")).toMatchObject({ user: { id: idOf("kira") } }));
  await chat.push("call_leave", { thread_id });
  await vi.waitFor(() => expect(own.last("call_ended")).toMatchObject({ call_id, end_reason: "left" }));
  // The number of an event rises, and its second copy has the same.
  const seqs = chat.told.slice(1).map(({ payload }) => payload.call_seq);
  expect(seqs).toEqual(seqs.map((_, at) => at + 1));

  await pass(2000);
  const { files, text } = await callCard("kira-chat");
  expect(text).toMatch(/^Звонок завершён \(0:00:3\d\)$/);
  expect(files?.map(({ kind, status }) => `${kind} ${status}`)).toEqual([
    "video stored",
    "transcript stored",
    "timeline stored",
  ]);
  const read = async (kind: string) => {
    const id = files?.find((file) => file.kind === kind)?.attachment_id;
    const { access } = (await service.control("POST", "/session", { user: "owner" })) as { access: string };
    const headers = { authorization: `Bearer ${access}` };
    const url = `${service.url}/client-api/chats/${thread_id}/attachments/${id}`;
    const lines = (await (await fetch(url, { headers })).text()).trim().split("\n");
    return lines.map((line) => JSON.parse(line) as Json);
  };
  expect((await read("transcript"))[0]).toMatchObject({ type: "phrase", user: { name: "Кира" } });
  const happened = (await read("timeline")).map(({ type }) => type);
  expect(happened.filter((type) => type !== "speech")).toEqual([
    "header",
    "joined",
    "joined",
    "recording",
    "transcription",
    "left",
    "left",
    "ended",
  ]);
});

test("whoever is called sees it end everywhere when nobody answers, and the chat says so", async () => {
  const kira = await signIn("kira");
  const own = await listen(kira, "chats:user");
  await act("kira-chat", { do: "start", user: "owner" });
  const { invites } = await as("owner", "POST", "/calls/kira-chat/invites", { user_ids: ["kira", "denis"] });
  expect(invites).toMatchObject([{ status: "ringing" }, { status: "not_in_thread" }]);
  await vi.waitFor(() => expect(own.last("call_invite")).toMatchObject({ title: "Анна" }));
  await pass(45_000);
  await vi.waitFor(() => expect(own.last("call_invite_cancelled")).toMatchObject({ reason: "expired" }));
  expect(await as("kira", "POST", "/calls/kira-chat/decline")).toEqual({ status: "already_closed" });
  await act("kira-chat", { do: "leave", user: "owner" });
  expect(await callCard("kira-chat")).toMatchObject({ text: "Пропущенный звонок", end_reason: "missed" });
  await expect(as("kira", "POST", "/calls/kira-chat/accept")).rejects.toThrow("NO_ACTIVE_CALL");
});

test("a call ends a minute after the last other one has left, unless somebody comes or is called", async () => {
  await act("kira-chat", { do: "start", user: "owner" });
  // Whoever waits for the first one to come may wait.
  await pass(120_000);
  await act("kira-chat", { do: "join", user: "kira" });
  await act("kira-chat", { do: "leave", user: "kira" });
  await pass(50_000);
  await act("kira-chat", { do: "join", user: "kira" });
  await pass(50_000);
  await act("kira-chat", { do: "leave", user: "kira" });
  await pass(50_000);
  await act("kira-chat", { do: "invite", user: "kira" });
  await pass(40_000);
  expect(await callCard("kira-chat")).toMatchObject({ status: "active" });
  await pass(60_000);
  expect(await callCard("kira-chat")).toMatchObject({ end_reason: "single_participant_timeout" });
});

test("a guest comes by link, and sees and does nothing but the call", async () => {
  const [dev, calling] = [idOf("dev"), idOf("calling")];
  const { key } = await as("owner", "POST", "/streams/dev/calls/calling/invite_keys");
  const ask = async (method: string, path: string, body?: Json) => {
    const headers = { "content-type": "application/json" };
    const url = `${service.url}/client-api/calls/invite_keys/${path}`;
    const response = await fetch(url, { method, headers, ...(body ? { body: JSON.stringify(body) } : {}) });
    return ((await response.json()) as { data: Json }).data;
  };
  expect(await ask("GET", "nothing")).toMatchObject({ resolved: false });
  expect(await ask("GET", String(key))).toMatchObject({
    resolved: true,
    thread_id: calling,
    call_active: true,
  });
  const { guest_id, guest_token } = await ask("POST", `${key}/guest`, { name: "Пётр" });
  const socket = connect(String(guest_token));
  await expect(listen(socket, "team:user")).rejects.toThrow("access_denied");
  await expect(listen(socket, `team:stream:${dev}:thread:${calling}:messages`)).rejects.toThrow(
    "access_denied",
  );

  const guest = await listen(socket, `team:stream:${dev}:thread:${calling}`);
  await guest.push("call_join", { thread_id: calling });
  await vi.waitFor(() => {
    const last = (guest.last("call_user_joined")?.users as Json[] | undefined)?.at(-1);
    expect(last).toMatchObject({ id: guest_id, name: "Пётр", kind: "guest" });
  });
  await expect(guest.push("call_end", { thread_id: calling })).rejects.toThrow("ACCESS_DENIED");
  await expect(guest.push("thread_typing_start")).rejects.toThrow("access_denied");

  const anna = await listen(await signIn("owner"), `team:stream:${dev}`);
  expect(anna.told).toMatchObject([
    { payload: { scope: "stream", threads: { [calling]: { stream_id: dev } } } },
  ]);
  await service.control("POST", "/as/owner/push", {
    topic: "team:thread:calling",
    event: "call_participant_kick",
    payload: { user_id: guest_id },
  });
  await vi.waitFor(() => {
    expect(guest.last("call_user_left")).toMatchObject({ user: { id: guest_id }, removed_by: idOf("owner") });
  });
});
