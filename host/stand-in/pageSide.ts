/**
 * These functions are sent to pages as text, so each uses nothing from around it. Electron's start-up script runs in a
 * world of its own, beside the page's.
 */

type Packed = { v?: unknown } | { f: number } | { p: number } | { l: Packed[] } | { o: [string, Packed][] };

/**
 * The first four ask something of the other world; `answer` is what comes back for each of them.
 */
type Message =
  | { call: number; args: Packed[] }
  | { run: string; args: Packed[] }
  | { expose: string; api: Packed }
  | { settle: number; value?: Packed; error?: string }
  | { answer: { value?: Packed; error?: string } };

type Call = (...args: unknown[]) => unknown;

/** Values pass between the worlds as copies, functions as calls. */
export function joinWorlds(here: string, there: string) {
  // Functions handed to the other world, by number. They are never dropped, as the other side may
  // call them at any later time.
  const own = new Map<number, Call>();
  // Promises that belong to the other world and wait here for its `settle`.
  const promises = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let count = 0;
  let answer: { value?: Packed; error?: string } | undefined;
  const textOf = (error: unknown) => String((error as Error)?.message ?? error);

  // Turns a value into something JSON can carry. With `f` as the first function packed, { n: 1, f
  // } becomes { o: [["n", { v: 1 }], ["f", { f: 1 }]] }. Undefined becomes { v: undefined }, which
  // JSON shortens to {}, and `unpack` reads that as undefined again.
  const pack = (value: unknown): Packed => {
    if (typeof value === "function") {
      own.set(++count, value as Call);
      return { f: count };
    }
    if (value instanceof Promise) {
      const id = ++count;
      // These callbacks run only after the current code has finished, so the other world has
      // already stored its promise under this number when `settle` arrives.
      value.then(
        (result) => tell({ settle: id, value: pack(result) }),
        (error) => tell({ settle: id, error: textOf(error) }),
      );
      return { p: id };
    }
    if (Array.isArray(value)) return { l: value.map(pack) };
    if (value && typeof value === "object") {
      return { o: Object.entries(value).map(([key, part]) => [key, pack(part)]) };
    }
    return { v: value };
  };
  const unpack = (part: Packed): unknown => {
    // The copy of a function sends its arguments over, waits for the answer and returns it, or
    // throws what the original threw.
    if ("f" in part) return (...args: unknown[]) => unpack(tell({ call: part.f, args: args.map(pack) }));
    if ("p" in part) return new Promise((resolve, reject) => promises.set(part.p, { resolve, reject }));
    if ("l" in part) return part.l.map(unpack);
    if ("o" in part) return Object.freeze(Object.fromEntries(part.o.map(([key, one]) => [key, unpack(one)])));
    return part.v;
  };
  // The listeners of both worlds are called at once: the answer is there when dispatchEvent returns.
  const tell = (message: Message): Packed => {
    // Cleared so that an earlier answer can't pass for this one. If the other side calls back
    // while it works, the nested answer lands here first, and the outer one, sent last, replaces
    // it.
    answer = undefined;
    window.dispatchEvent(new CustomEvent(there, { detail: JSON.stringify(message) }));
    const got = answer as { value?: Packed; error?: string } | undefined;
    if (got?.error) throw new Error(got.error);
    return got?.value ?? {};
  };

  const follow = (message: Exclude<Message, { answer: unknown }>): unknown => {
    if ("settle" in message) {
      const promise = promises.get(message.settle);
      promises.delete(message.settle);
      if (message.error) promise?.reject(new Error(message.error));
      else promise?.resolve(unpack(message.value ?? {}));
      return undefined;
    }
    if ("expose" in message) {
      // Defined without `writable` or `configurable`, so the page can neither assign another value
      // nor delete it.
      Object.defineProperty(window, message.expose, { value: unpack(message.api), enumerable: true });
      return undefined;
    }
    // The function is built again from its text in this world and so loses its surroundings.
    // Functions among its arguments still work, as calls back to the world they came from.
    if ("run" in message) return new Function(`return (${message.run})`)()(...message.args.map(unpack));
    return own.get(message.call)?.(...message.args.map(unpack));
  };
  window.addEventListener(here, (event) => {
    const message: Message = JSON.parse((event as CustomEvent<string>).detail);
    // An answer gets no answer, or the two worlds would reply to each other without end.
    if ("answer" in message) {
      answer = message.answer;
      return;
    }
    let result: { value?: Packed; error?: string };
    try {
      result = { value: pack(follow(message)) };
    } catch (error) {
      // Only the text of an error crosses over; `tell` makes a new Error of it on the other side.
      result = { error: textOf(error) };
    }
    window.dispatchEvent(new CustomEvent(there, { detail: JSON.stringify({ answer: result }) }));
  });
  return { pack, tell };
}

interface HostWorld {
  __host(message: string): void;
  __receive(event: [channel: string, args: unknown[]]): void;
}

/** What `require("electron")` gives to the start-up script. */
export function createScriptElectron({ pack, tell }: ReturnType<typeof joinWorlds>, syncUrl: string) {
  type Listener = (event: object, ...args: unknown[]) => void;
  const world = globalThis as unknown as HostWorld;
  const tellHost = world.__host;
  const listeners = new Map<string, Listener[]>();
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let count = 0;
  // The host calls this by evaluating an expression in the script's world. The channel "__answer"
  // is kept for results of `invoke`: ["__answer", [3, { value: "on" }]] resolves the third call
  // with "on", and an `error` rejects it.
  world.__receive = ([channel, args]) => {
    if (channel !== "__answer") {
      for (const listener of listeners.get(channel) ?? []) listener({}, ...args);
      return;
    }
    const [id, { value, error }] = args as [number, { value?: unknown; error?: string }];
    const call = waiting.get(id);
    waiting.delete(id);
    if (error) call?.reject(new Error(error));
    else call?.resolve(value);
  };
  const ipcRenderer = {
    send: (channel: string, ...args: unknown[]) => tellHost(JSON.stringify({ channel, args })),
    invoke: (channel: string, ...args: unknown[]) =>
      new Promise((resolve, reject) => {
        // Numbers start at 1 because the host takes a message without an id, or with 0, for a
        // plain `send`.
        waiting.set(++count, { resolve, reject });
        tellHost(JSON.stringify({ id: count, channel, args }));
      }),
    sendSync(channel: string, ...args: unknown[]) {
      const call = new XMLHttpRequest();
      // The last argument makes the request synchronous: the page stands still until the host's
      // listeners have run.
      call.open("POST", syncUrl, false);
      call.send(JSON.stringify({ channel, args }));
      return JSON.parse(call.responseText).value;
    },
    // Each change stores a new array, so a listener that removes itself doesn't disturb the loop
    // that is calling it.
    on: (channel: string, listener: Listener) =>
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]),
    removeListener: (channel: string, listener: Listener) =>
      listeners.set(
        channel,
        (listeners.get(channel) ?? []).filter((one) => one !== listener),
      ),
  };
  const contextBridge = {
    exposeInMainWorld: (name: string, api: unknown) => void tell({ expose: name, api: pack(api) }),
    executeInMainWorld: ({ func, args = [] }: { func: Call; args?: unknown[] }) =>
      void tell({ run: String(func), args: args.map(pack) }),
  };
  return { ipcRenderer, contextBridge };
}
