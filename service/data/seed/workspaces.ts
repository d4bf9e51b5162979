import { memberNumber } from "../memberNumbers.ts";
import type { World } from "../world.ts";
import type { Talk } from "./devTalks.ts";
import { DAY, HOUR, Seeding } from "./seeding.ts";
import type { StreamPlan } from "./smallStreams.ts";
import { leaveUnread, makeStream, talkThread } from "./streams.ts";

const MEMBERS = [
  "mikhail",
  "owner",
  "olga",
  "timur",
  "nina",
  "pavel",
  "lev",
  "yulia",
  "ksenia",
  "denis",
  "emma",
  "stepan",
];

const STREAMS: [plan: StreamPlan, talks: Talk[]][] = [
  [
    {
      key: "yard",
      title: "Двор",
      description: "Всё, что под окнами.",
      emblem: "tree",
      owner: "mikhail",
      admins: ["owner"],
    },
    [
      {
        title: "Где поставить велопарковку",
        status: 1,
        lines: [
          "timur: У второго подъезда больше места.",
          "nina: Зато у первого есть камера.",
          "mikhail: Ставим у первого, замки каждый берёт свои.",
        ],
      },
      {
        title: "Клумба у арки",
        status: 0,
        lines: ["olga: Тюльпаны взошли! Кто в субботу с лейкой?", "yulia: Я, если не будет дождя."],
      },
    ],
  ],
  [
    {
      key: "repairs",
      title: "Ремонт",
      description: "Лифт, крыша, подвал.",
      emblem: "hammer",
      owner: "mikhail",
    },
    [
      {
        title: "Лифт снова думает на пятом",
        status: 1,
        lines: ["denis: Мастер приедет завтра до обеда.", "ksenia: Передайте ему, что лифт скучает."],
      },
      {
        title: "Домофон",
        status: 3,
        lines: ["pavel: Новый код у всех в почтовых ящиках.", "lev: Работает, спасибо!"],
      },
    ],
  ],
  [
    { key: "holidays", title: "Праздники", description: "Повод найдётся.", emblem: "balloon", owner: "emma" },
    [
      {
        title: "День двора",
        status: 0,
        lines: [
          "emma: Двенадцатого июня, столы выносим к четырём.",
          "stepan: Беру гитару.",
          "emma: Анна, а пирог снова твой?",
        ],
      },
    ],
  ],
];

/** The neighbours: a workspace of other people, in which the viewer is one of the admins. */
export function seedOtherWorkspace(first: World): void {
  const world = first.openWorkspace("Соседи");
  const seeding = new Seeding(world).of("other workspace");
  const { workspace } = world;
  workspace.description = "Дом у парка, три подъезда";
  workspace.inviteKeys = [
    { key: seeding.id("workspace key").replaceAll("-", ""), expiresAt: seeding.now + 7 * DAY },
  ];
  world.keys.set("other", { type: "workspace", id: workspace.id, path: `/teams/${workspace.id}` });
  for (const key of MEMBERS) {
    const id = seeding.person(key);
    world.roles.set(id, key === "mikhail" ? "OWNER" : key === "owner" ? "ADMIN" : "USER");
    memberNumber(world, id);
  }
  for (const [plan, talks] of STREAMS) {
    const stream = makeStream(seeding, plan);
    talks.forEach((talk, index) => {
      const name = `${plan.key}-${index + 1}`;
      const thread = talkThread(seeding, stream, talk, name, (index * 19 + 2) * HOUR, true);
      if (name === "holidays-1") leaveUnread(seeding, thread, 1);
    });
  }
}

const PERSONAL_GROUPS = ["late", "titleless"];

/** What people say to each other outside any workspace; chats with bots stay with the bots. */
export function partPersonalChats(world: World, personal: World): void {
  const groups = PERSONAL_GROUPS.map((key) => world.keys.get(key)?.id);
  for (const [id, chat] of world.threads) {
    const isPersonal = chat.type === "PERSONAL_CHAT" && chat.bots.length === 0;
    if (!isPersonal && !groups.includes(id)) continue;
    world.threads.delete(id);
    personal.threads.set(id, chat);
  }
  for (const key of world.keys.values()) {
    if (personal.threads.has(key.id)) key.path = `/me/chats/${key.id}`;
  }
  const isHere = ({ itemId }: { itemId: string }) => !personal.threads.has(itemId);
  for (const [userId, pins] of world.pins) world.pins.set(userId, pins.filter(isHere));
  for (const folder of [...world.folders.values()].flat()) folder.items = folder.items.filter(isHere);
}
