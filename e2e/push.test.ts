import type { BrowserContext, CDPSession } from "playwright-core";
import { expect, test } from "vitest";
import { isInView, message, pathOf, sidebarRow } from "./chatPage.ts";
import { openJourneyWorld } from "./journeyWorld.ts";
import { countClaims, lookAt, watchNotices } from "./notices.ts";

// The build for it is the one that takes pushes.
const world = await openJourneyWorld({ kind: "registry", inWholeBrowser: true });

type WorkerScope = { registration: ServiceWorkerRegistration; told: unknown[] };

const TOKEN = "this-browser";

/** No push service can be reached from here: the browser gets its address and its token at once. */
async function playPushService(profile: BrowserContext) {
  await profile.addInitScript(() => {
    const subscription = Object.assign(Object.create(PushSubscription.prototype), {
      getKey: () => new Uint8Array([1]).buffer,
      unsubscribe: async () => true,
    });
    Object.defineProperty(subscription, "endpoint", { value: "https://push.test/1" });
    PushManager.prototype.getSubscription = async () => subscription;
  });
  const answer = (json: object) => ({ json, headers: { "access-control-allow-origin": "*" } });
  await profile.route(/firebaseinstallations\.googleapis\.com/, (route) =>
    route.fulfill(answer({ fid: "f", refreshToken: "r", authToken: { token: "t", expiresIn: "604800s" } })),
  );
  await profile.route(/fcmregistrations\.googleapis\.com/, (route) =>
    route.fulfill(answer({ token: TOKEN })),
  );
}

/** Hands the worker what the service has sent since the last time. Works with no page open as well. */
async function openMailbox(profile: BrowserContext) {
  const devTools: CDPSession = await profile.newCDPSession(await profile.newPage());
  let registrationId = "";
  devTools.on("ServiceWorker.workerRegistrationUpdated", ({ registrations }) => {
    registrationId = registrations.find((known) => !known.isDeleted)?.registrationId ?? registrationId;
  });
  await devTools.send("ServiceWorker.enable");
  let delivered = 0;
  return async (text: string) => {
    type Push = { token: string; payload: { notification?: { body: string } } };
    let pushes: Push[] = [];
    await expect
      .poll(async () => {
        pushes = (await world.service.control("GET", "/pushes")) as Push[];
        return pushes.slice(delivered).map(({ payload }) => payload.notification?.body);
      })
      .toContain(text);
    for (const { payload } of pushes.slice(delivered)) {
      const data = JSON.stringify(payload);
      await devTools.send("ServiceWorker.deliverPushMessage", { origin: world.url, registrationId, data });
    }
    delivered = pushes.length;
  };
}

async function inWorker<T>(profile: BrowserContext, read: (worker: WorkerScope) => T) {
  const [worker] = profile.serviceWorkers();
  if (!worker) throw new Error("The push worker is not there");
  return worker.evaluate(`(${read})(self)`) as Promise<Awaited<T>>;
}

/** What it has shown. Whoever lists the notifications while one is being shown takes it away again. */
async function followWorker(profile: BrowserContext) {
  await inWorker(profile, (worker) => {
    const { registration } = worker;
    const show = registration.showNotification.bind(registration);
    worker.told = [];
    registration.showNotification = async (title, options) => {
      await show(title, options);
      worker.told.push(options?.body);
    };
  });
  return () => inWorker(profile, ({ told }) => told);
}

const clickNotification = (profile: BrowserContext) =>
  inWorker(profile, async ({ registration }) => {
    const [notification] = await registration.getNotifications();
    const click = Reflect.construct<[string, object], Event>(Reflect.get(self, "NotificationEvent"), [
      "notificationclick",
      { notification },
    ]);
    self.dispatchEvent(click);
  });

const readTokens = () => world.service.control("GET", "/as/owner/auth-api/notifications/push_tokens");

test("a message is told once: with the tab in front, hidden, asleep and closed", async () => {
  const profile = (await world.open("/", { user: "owner" })).context();
  await Promise.all(profile.pages().map((page) => page.close()));
  await watchNotices(profile);
  await playPushService(profile);
  const deliver = await openMailbox(profile);
  const tab = await profile.newPage();
  await tab.goto(world.url + world.place("team").path);
  await lookAt([tab], tab);
  await tab.getByRole("button", { name: "Открыть детали чата" }).click();
  await tab.getByRole("button", { name: "Уведомления чата" }).click();
  const notice = tab.getByRole("note").filter({ hasText: "Разрешите push-уведомления" });
  await notice.waitFor();
  await profile.grantPermissions(["notifications"]);
  await notice.waitFor({ state: "detached" });
  await tab.keyboard.press("Escape");
  await expect.poll(readTokens).toEqual({ tokens: [TOKEN] });

  const say = (text: string) =>
    world.service.control("POST", "/messages", { thread: "team", user: "admin", text });
  const toldByWorker = await followWorker(profile);
  const toldByPage = () => tab.evaluate(() => window.notices.map(({ notification }) => notification.body));
  /** What the page has told, and the worker need not. */
  const countMarks = () =>
    inWorker(profile, async () => (await (await caches.open("qlo-notified-messages")).keys()).length);

  await say("Вижу сразу");
  await expect.poll(countMarks).toBe(1);
  await deliver("Вижу сразу");
  await expect.poll(countMarks).toBe(0);

  await lookAt([tab]);
  await say("Отошла");
  await expect.poll(countMarks).toBe(1);
  await deliver("Отошла");
  await expect.poll(countMarks).toBe(0);
  expect(await toldByPage()).toEqual(["Отошла"]);

  // As the browser does with tabs that nobody has looked at for long.
  const sleep = await profile.newCDPSession(tab);
  await sleep.send("Debugger.enable");
  await sleep.send("Debugger.pause");
  await say("Вкладка спит");
  await deliver("Вкладка спит");
  await expect.poll(toldByWorker).toEqual(["Борис: Вкладка спит"]);
  await sleep.send("Debugger.disable");
  await expect.poll(() => tab.evaluate(countClaims)).toBe(3);
  expect(await toldByPage()).toEqual(["Отошла"]);

  // A click on it leads the open tab to the message.
  await sidebarRow(tab, "Обеды").click();
  await expect.poll(() => pathOf(tab)).not.toBe(world.place("team").path);
  await clickNotification(profile);
  await message(tab, "Вкладка спит").waitFor();

  await tab.close();
  await say("Всё закрыто");
  await deliver("Всё закрыто");
  await expect.poll(toldByWorker).toEqual(["Борис: Вкладка спит", "Борис: Всё закрыто"]);
  const call = (deed: Record<string, unknown>) => world.service.control("POST", "/calls/team", deed);
  await call({ do: "start", user: "admin" });
  await deliver("Звонок идёт");
  await expect.poll(toldByWorker).toHaveLength(3);

  // The next tab keeps true what the worker has told.
  const next = await profile.newPage();
  await next.goto(world.url + world.place("gallery").path);
  await lookAt([next]);
  await next.waitForLoadState("networkidle");
  const readShown = () =>
    inWorker(profile, async ({ registration }) =>
      (await registration.getNotifications()).map(({ body }) => body),
    );
  await call({ do: "invite", user: "owner" });
  await call({ do: "end" });
  await expect.poll(readShown).toContain("Пропущенный звонок");
});

test("a push about another workspace leads to its chat there", async () => {
  const first = await world.open("/", { user: "owner", permissions: ["notifications"] });
  const profile = first.context();
  await first.close();
  await playPushService(profile);
  const deliver = await openMailbox(profile);
  const tab = await profile.newPage();
  await tab.goto(world.url);
  await sidebarRow(tab, "Разработка").waitFor();
  await expect.poll(readTokens).toEqual({ tokens: [TOKEN] });

  const toldByWorker = await followWorker(profile);
  const thread = `/as/owner/client-api/threads/${world.place("yard-1").id}`;
  await world.service.control("PUT", `${thread}/notifications`, { type: "ALL" });
  const text = "Велосипеды приехали";
  await world.service.control("POST", "/messages", { thread: "yard-1", user: "mikhail", text });
  await deliver(text);
  await expect.poll(toldByWorker).toHaveLength(1);
  await clickNotification(profile);
  await message(tab, text).waitFor();
  await sidebarRow(tab, "Двор").waitFor();
});

test("the window that a push opens begins at the first unread message, unless the push told of a call", async () => {
  const page = await world.open("/favicon.ico", { user: "owner" });
  const say = async (thread: string, text: string, count = 1) => {
    const message = { thread, user: "admin", text, count };
    return ((await world.service.control("POST", "/messages", message)) as { ids: string[] }).ids[0];
  };
  for (const key of ["team", "boris-chat"]) {
    const open = async (id: string | undefined) => {
      await page.goto("about:blank");
      // A browser opens no window for a test: see `openTarget` in the worker.
      await page.goto(`${world.url}${world.place(key).path}#new-${id}`);
    };
    const first = await say(key, "Ещё одно", 40);
    const last = await say(key, "Что скажешь?");
    await open(last);
    await expect.poll(() => isInView(page, first)).toBe(true);
    const call = await say(key, `@[user:${world.place("owner").id}], ты где?`);
    await say(key, "И ещё", 30);
    await open(call);
    await expect.poll(() => isInView(page, call)).toBe(true);
  }
});
