/*
 * Fills the world with sample apps: the catalog, the installed copies, the links and offers that
 * pass them on, and the owner's layout. Everything hangs together by names: seeding.id gets the
 * same string where a thing is made and where it is referred to, so a string changed in one place
 * breaks the reference. Records go into the maps of world.apps, and world.keys gets a short name
 * with the id and path of catalog entries, installations and offers. The catalog has to come
 * first, since installing copies from it, and the threads that links point to must already be in
 * world.keys.
 */
import {
  type AccessType,
  type CatalogApp,
  type Installation,
  KEEPS,
  type TransferOffer,
  takeAddress,
} from "../apps.ts";
import { newInstallation } from "../changes/apps.ts";
import { watchExpiry } from "../changes/appTransfers.ts";
import { drawEmblem, type Emblem } from "./emblems.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";

/**
 * One row of the table below, written with names instead of ids: author and buyers go through
 * seeding.person, and what is left out gets its default in seedCatalog.
 */
interface Offered
  extends Partial<Pick<CatalogApp, "price" | "launches" | "isBuilder" | "isBuiltLate" | "tags">> {
  names: [ru: string, en: string];
  emblem: Emblem;
  author: string;
  text: string;
  can: string[];
  buyers?: string[];
  /** Newest first. */
  versions?: string[];
}

/**
 * The property names are part of the ids: "flour" becomes "catalog flour", which install looks up
 * and an outgoing offer names outright. Renaming one leaves its installations without a catalog
 * entry, because that lookup falls back quietly instead of failing.
 */
const CATALOG: Record<string, Offered> = {
  builder: {
    names: ["Билдер", "Builder"],
    emblem: "blocks",
    author: "kira",
    isBuilder: true,
    launches: 5120,
    text: "Опишите приложение словами, и билдер соберёт его за несколько минут.",
    can: ["Собирает страницы, формы и таблицы", "Меняет готовое по вашим замечаниям"],
  },
  menu: {
    names: ["Меню дня", "Menu of the day"],
    emblem: "croissant",
    author: "kira",
    launches: 840,
    text: "Утром пекарь отмечает, что в печи, а гости видят это на сайте и у кассы.",
    can: ["Обновляет меню сразу во всех пекарнях", "Прячет то, что закончилось", "Печатает ценники"],
  },
  assistant: {
    names: ["Помощник", "Assistant"],
    emblem: "cat",
    author: "kira",
    launches: 2310,
    tags: ["attachment"],
    text: "Помогает написать ответ: предложит слова, сократит длинное, приложит нужный файл.",
    can: ["Читает переписку, только пока открыт", "Собирает отчёты и напоминает о встречах"],
  },
  mail: {
    names: ["Почта", "Mail"],
    emblem: "letter",
    author: "ilya",
    launches: 1460,
    text: "Общий почтовый ящик команды прямо среди чатов.",
    can: ["Отвечает с вашего адреса", "Раскладывает письма по папкам"],
  },
  messenger: {
    names: ["Чаты покупателей", "Customer chats"],
    emblem: "speech",
    author: "ilya",
    launches: 990,
    text: "Все, кто пишет с сайта и телефона, попадают в одну очередь.",
    can: ["Показывает, кто уже отвечает", "Принимает звонки"],
  },
  flour: {
    names: ["Счётчик муки", "Flour counter"],
    emblem: "coins",
    author: "owner",
    price: 900,
    launches: 37,
    text: "Считает мешки на складе и предупреждает, когда пора заказывать.",
    can: ["Знает расход за каждый день", "Сам готовит заказ мельнице"],
    versions: ["2.1", "2.0", "1.8"],
  },
  shifts: {
    names: ["График смен", "Shift planner"],
    emblem: "people",
    author: "admin",
    price: 4500,
    launches: 610,
    text: "Кто завтра на смене, кто просил замену и сколько часов вышло за месяц.",
    can: ["Имена перетаскиваются между днями", "Напоминает о смене вечером"],
  },
  vacations: {
    names: ["Календарь отпусков", "Time off"],
    emblem: "tree",
    author: "olga",
    price: 3200,
    launches: 275,
    text: "Показывает, кто когда отдыхает, и не даёт всем уехать в августе.",
    buyers: ["owner"],
    can: ["Считает оставшиеся дни", "Спрашивает согласие руководителя"],
  },
  polls: {
    names: ["Опросы", "Polls"],
    emblem: "balloon",
    author: "sofya",
    price: 1500,
    launches: 1875,
    text: "Спросите коллег или гостей и посмотрите, что они ответили.",
    can: ["Голосование прямо в чате", "Итоги в таблице"],
  },
  ovens: {
    names: ["Обход печей", "Oven round"],
    emblem: "hammer",
    author: "timur",
    launches: 64,
    isBuiltLate: true,
    text: "Список проверок перед открытием: температура, заслонки, чистота.",
    can: ["Отмечается с телефона", "Хранит замеры за год"],
  },
  stock: {
    names: ["Большой склад", "Warehouse"],
    emblem: "truck",
    author: "mikhail",
    price: 2_500_000,
    text: "Учёт для сети из десятков пекарен: приход, расход, сроки, машины.",
    launches: 12,
    can: ["Считывает штрихкоды", "Строит маршруты развоза"],
  },
  sign: {
    names: ["Живая вывеска", "Living sign"],
    emblem: "brush",
    author: "emma",
    price: 95_000_000,
    launches: 2,
    text: "Рисует витрину заново каждое утро, по погоде и настроению.",
    can: ["Подсказывает цвета сезона"],
  },
};

function seedCatalog(seeding: Seeding): void {
  const { now, world } = seeding;
  for (const [key, app] of Object.entries(CATALOG)) {
    const id = seeding.id(`catalog ${key}`);
    const pictureId = seeding.id(`emblem catalog ${key}`);
    // The emblem draws from the random of a seeding named after it, not from the one passed in.
    world.avatars.set(pictureId, drawEmblem(seeding.of(`emblem catalog ${key}`).random, app.emblem));
    // The first version is the current one. "flour" gives latest 2.1 and earlier 2.0 and 1.8,
    // published 6, 36 and 66 days ago; an app without a list gets 1.4 and 1.3. The first must stay
    // the newest, since install takes versions[0].
    const { can, price = 0, names, versions: [latest = "1.4", ...earlier] = ["1.4", "1.3"] } = app;
    const version = (name: string, index: number) => ({
      id: seeding.id(`version ${key} ${name}`),
      name,
      publishedAt: now - (6 + index * 30) * DAY,
      description: index ? "Исправлены мелкие ошибки." : "Быстрее открывается, удобнее на телефоне.",
    });
    // The text comes first and on a line of its own, because install cuts the description at the
    // first line break. Without buyers the set is simply empty, and settings are on for everything
    // but the builder.
    world.apps.catalog.set(id, {
      id,
      name: { ru: names[0], en: names[1] },
      authorId: seeding.person(app.author),
      price,
      description: `${app.text}\n\n## Что умеет\n\n${can.map((line) => `- ${line}`).join("\n")}`,
      tags: app.tags ?? [],
      avatarUrl: `/client-api/avatars/${pictureId}.svg`,
      buyerIds: new Set(app.buyers?.map((buyer) => seeding.person(buyer))),

      launches: app.launches ?? 0,
      isBuilder: app.isBuilder ?? false,
      isBuiltLate: app.isBuiltLate ?? false,

      hasSettings: !app.isBuilder,
      versions: [version(latest, 0), ...earlier.map((name, at) => version(name, at + 1))],
    });
    // The prefix leaves the bare name free: "app-mail" is the catalog entry, while install claims
    // "mail" or "mail-app".
    world.keys.set(`app-${key}`, { type: "catalog_app", id, path: `/apps/${id}` });
  }
}

/**
 * What a caller of install may say: people and the app by name, and any field of the finished
 * installation to override its default.
 */
interface Installed extends Partial<Installation> {
  /** Of the catalog; a name where it isn't there any more. */
  app: string;
  owner?: string;
  access?: Record<string, AccessType>;
}

/** Bridges and messages refer to the ids that are made from these names. */
function install(seeding: Seeding, key: string, { access = {}, app, owner = "owner", ...rest }: Installed) {
  const { now, world } = seeding;
  const id = seeding.id(`installation ${key}`);
  const offered = world.apps.catalog.get(seeding.id(`catalog ${app}`));
  // Grants are a day apart in the order written: the first person got access 30 days ago, the
  // second 29, the third 28. linkId is null because these people didn't come through a link;
  // shareInto adds those who did.
  const grants = Object.entries(access).map(
    ([person, type], index) =>
      [seeding.person(person), { type, at: now - (30 - index) * DAY, linkId: null }] as const,
  );
  // Read before the new one is stored, so starting from an empty map the first installation is 90
  // days old, the next 89 and so on. Reordering the calls in seedInstalled shifts the dates.
  const count = world.apps.installations.size;
  // Without a catalog entry the app's name is used as it stands, the version is 1.0 and the other
  // catalog fields are null or false. The caller's fields are spread last and win even when null:
  // "rebuilding" ends up with no address, although takeAddress has already been called for it.
  const installation = newInstallation({
    id,
    name: offered?.name.ru ?? app,
    ownerId: seeding.person(owner),
    createdAt: now - (90 - count) * DAY,
    version: offered?.versions[0].name ?? "1.0",
    catalogId: offered?.id ?? null,
    description: offered?.description.split("\n")[0] ?? null,
    avatarUrl: offered?.avatarUrl ?? null,
    hasSettings: offered?.hasSettings ?? false,
    health: { state: "HEALTHY", since: now - DAY },
    address: takeAddress(world, id),
    grants: new Map(grants),
    ...rest,
  });
  // The object stored is also the one returned, so shareInto can go on changing its links and
  // grants.
  world.apps.installations.set(id, installation);
  // A bridge is called by the same key as its app.
  const name = world.keys.has(key) ? `${key}-app` : key;
  // The check above notices a bridge only if it was seeded earlier; makeBridge sets its key
  // without looking and would replace one written here.
  world.keys.set(name, { type: "installation", id, path: `/apps/installed/${id}` });
  return installation;
}

/**
 * One stopped installation per reason. The names aren't in the catalog, so install uses its
 * fallbacks. Keys come from the lower-cased reason with the underscore kept: "NO_WALLET" gives
 * "stopped-no_wallet". "stopped-transfer" is also the item of an outgoing offer below.
 */
const STOPPED: [reason: string, name: string][] = [
  ["MANUAL", "Табло"],
  ["INSUFFICIENT_FUNDS", "Ценники"],
  ["NO_WALLET", "Дегустация"],
  ["ABUSE", "Рассыльщик"],
  ["SUBSCRIPTION_LIMIT", "Маршруты"],
  ["TRANSFER", "Чек-лист открытия"],
];

/**
 * The second argument of each call is the key by which bridges, the bot, offers and the layout
 * refer to the installation. Only the menu and the flour counter are kept in variables, because
 * links are added to them at the end.
 */
function seedInstalled(seeding: Seeding): void {
  const { now } = seeding;
  const menu = install(seeding, "running", { app: "menu", hasSettings: true });
  install(seeding, "assistant", { app: "assistant", allowsBots: true });
  install(seeding, "sleeper", { app: "vacations", state: { is: "asleep" } });
  // Stays on 2.0 while the catalog already has 2.1, in keeping with the failed publishing. The
  // rebuild began an hour before its deadline and finished exactly on it.
  const flour = install(seeding, "rebuild-failed", {
    app: "flour",
    version: "2.0",
    lowBalanceThreshold: 500,
    startsAfterTopUp: true,
    rebuild: {
      id: seeding.id("rebuild FAILED"),
      kind: "PUBLISH",
      state: "FAILED",
      failureCode: "BUILD_FAILED",
      createdAt: now - 3 * DAY - HOUR,
      deadlineAt: now - 3 * DAY,
      finishedAt: now - 3 * DAY,
    },
  });
  // Still under way: two minutes into a 20-minute window, so finishedAt and failureCode are null
  // and there is neither an address nor health.
  install(seeding, "rebuilding", {
    app: "ovens",
    address: null,
    state: { is: "starting" },
    health: null,
    rebuild: {
      id: seeding.id("rebuild now"),
      kind: "PUBLISH",
      state: "IN_PROGRESS",
      failureCode: null,
      createdAt: now - 2 * MINUTE,
      deadlineAt: now + 18 * MINUTE,
      finishedAt: null,
    },
  });
  install(seeding, "unhealthy", { app: "Термометр", health: { state: "UNHEALTHY", since: now - 3 * HOUR } });
  install(seeding, "lent", { app: "shifts", owner: "admin", access: { owner: "USER", olga: "ADMIN" } });
  install(seeding, "builder", { app: "builder" });
  // Spread first in each entry below, so an entry names only what differs: the active and the
  // broken domain set activatedAt, the awaiting one keeps null.
  const domain = {
    hasAutoCertificate: true,
    certificateExpiresAt: null,
    activatedAt: null,
    noticeDays: null,
  };
  install(seeding, "mail", {
    app: "mail",
    access: { olga: "ADMIN", member: "USER" },
    domains: [
      { ...domain, domain: "mail.karavay.example.com", issue: "ACTIVE", activatedAt: now - 20 * DAY },
      { ...domain, domain: "letters.karavay.example.com", issue: "AWAITING_ACTIVATION" },
      {
        ...domain,
        domain: "broken.karavay.example.com",
        issue: "DNS_NOT_CONFIGURED",
        activatedAt: now - DAY,
      },
    ],
  });
  install(seeding, "messenger", {
    app: "messenger",
    owner: "olga",
    access: { owner: "ADMIN", member: "USER", denis: "USER", ksenia: "USER", timur: "USER" },
  });
  install(seeding, "stopped", {
    app: "Поставщики",
    owner: "admin",
    access: { owner: "USER", mikhail: "USER" },
    state: { is: "stopped", by: "SYSTEM", reason: "INSUFFICIENT_FUNDS" },
  });
  for (const [reason, app] of STOPPED) {
    // Only the manual stop is put down to a user; the other five are the system's.
    const by = reason === "MANUAL" ? "USER" : "SYSTEM";
    install(seeding, `stopped-${reason.toLowerCase()}`, { app, state: { is: "stopped", by, reason } });
  }
  shareInto(seeding, menu, "gallery", "menu-of-the-day-2026");
  shareInto(seeding, menu, "tagged", "autumn-window-2026-1");
  shareInto(seeding, flour, "tagged", "autumn-window-2026-2");
  shareInto(seeding, menu, "team", "menu-for-the-team-2026", ["kira", "ilya"]);
}

/**
 * Adds a link to an installation that is already stored and lets the accepted people in through
 * it. Each gets a USER grant with the link's id, dated a day after the link; a grant the person
 * already had would be replaced.
 */
function shareInto(seeding: Seeding, app: Installation, place: string, key: string, accepted: string[] = []) {
  const { now, world } = seeding;
  // An unknown place doesn't throw: the thread id and kind become empty strings and the stream
  // null, so a link made before its thread points nowhere.
  const { id: threadId = "", stream_id: streamId = null } = world.keys.get(place) ?? {};
  const kind = world.threads.get(threadId)?.type ?? "";
  const id = seeding.id(`share link ${key}`);
  const target = { kind, threadId, streamId };
  app.links.push({ id, key, type: "USER", target, createdBy: app.ownerId, createdAt: now - 2 * DAY });
  for (const person of accepted) {
    app.grants.set(seeding.person(person), { type: "USER", at: now - DAY, linkId: id });
  }
}

/**
 * The position counts as a number in seedOffers: it sets the title and price of past offers and
 * moves the dates of all offers back four days per step. Inserting a state changes those after it.
 */
const STATES = ["PENDING", "IN_PROGRESS", "TRANSFERRED", "DECLINED", "REVOKED", "EXPIRED"] as const;

/** What is offered now exists; what was offered before may be gone. */
const OFFERED: Record<string, [kind: TransferOffer["kind"], id: string, name: string, price: number]> = {
  "incoming PENDING": ["INSTALLATIONS", "installation lent", "График смен", 0],
  "outgoing PENDING": ["CARDS", "catalog flour", "Счётчик муки", 5000],
  "incoming IN_PROGRESS": ["CARDS", "catalog shifts", "График смен", 12_000],
  "outgoing IN_PROGRESS": ["INSTALLATIONS", "installation stopped-transfer", "Чек-лист открытия", 0],
};

/**
 * Makes twelve offers, one for each state in both directions, always between "owner" and "admin".
 */
function seedOffers(seeding: Seeding): void {
  const { now, world } = seeding;
  for (const direction of ["incoming", "outgoing"]) {
    STATES.forEach((state, index) => {
      const name = `offer ${direction} ${state.toLowerCase()}`;
      // Used where OFFERED has no entry. The item's id is made from a "gone" name under which
      // nothing is stored here. For DECLINED, index 3, the title is "Учёт тары" and the price
      // 2100.
      const past = [
        "CARDS",
        `gone ${name}`,
        index % 2 ? "Учёт тары" : "Книга рецептов",
        index * 700,
      ] as const;
      // The four current offers name things the giver has: "lent" belongs to admin and comes in,
      // "catalog flour" is by the owner and goes out. Keep direction and ownership in step when
      // changing either.
      const [kind, item, title, price] = OFFERED[`${direction} ${state}`] ?? past;
      const [owner, other] = [seeding.person("owner"), seeding.person("admin")];
      // Every offer spans six days and nine hours. PENDING runs out in 6 days and IN_PROGRESS in
      // 2, TRANSFERRED did so 2 days ago and EXPIRED, index 5, 14 days ago. KEEPS is copied so
      // that offers don't share one array.
      const offer: TransferOffer = {
        id: seeding.id(name),
        kind,
        price,
        items: [{ id: seeding.id(item), name: title }],
        state,
        ...(direction === "incoming"
          ? { giverId: other, receiverId: owner }
          : { giverId: owner, receiverId: other }),
        keeps: kind === "INSTALLATIONS" ? [...KEEPS] : [],
        declineReason: state === "DECLINED" ? "Пока справляемся без него" : null,
        failureCode: null,
        createdAt: now - 9 * HOUR - index * 4 * DAY,
        transferId:
          state === "IN_PROGRESS" || state === "TRANSFERRED" ? seeding.id(`transfer ${name}`) : null,
        expiresAt: now - index * 4 * DAY + 6 * DAY,
      };
      world.apps.offers.set(offer.id, offer);
      // The other states are final or already moving, so their offers aren't handed over to be
      // watched.
      if (state === "PENDING") watchExpiry(world, offer);
      // The id is made from the name as it is, the key from a dashed form: "offer incoming
      // in_progress" becomes "offer-incoming-in-progress".
      const key = name.replaceAll(/[ _]/g, "-");
      world.keys.set(key, { type: "transfer_offer", id: offer.id, path: `/transfer-offers/${offer.id}` });
    });
  }
}

/**
 * The layout has to come after seedInstalled, as it reads the ids which install has put under
 * these keys.
 */
export function seedApps(seeding: Seeding): void {
  seedCatalog(seeding);
  seedInstalled(seeding);
  seedOffers(seeding);
  const { world } = seeding;
  // A missing key gives an empty string, so a renamed installation doesn't fail here but leaves an
  // entry without an app.
  const id = (key: string) => world.keys.get(key)?.id ?? "";
  world.apps.layouts.set(seeding.person("owner"), {
    version: 1,
    layout: [
      { type: "app", id: id("running"), pinned: true },
      { type: "app", id: id("assistant"), pinned: true },
      {
        type: "stack",
        id: seeding.id("stack"),
        name: "Склад",
        apps: [id("rebuild-failed"), id("unhealthy")],
      },
    ],
  });
}
