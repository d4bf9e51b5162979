import { takeAddress } from "../apps.ts";
import type { Channel, ChannelMessage } from "../records.ts";
import { channelAuthor, channelVisitor } from "../views/channels.ts";
import { MINUTE, type Seeding } from "./seeding.ts";
import { PROBLEMS } from "./supportTalks.ts";

const VISITORS = ["Матвей", "Злата", "Игнат", "Карина", "Платон", "Ева", "Демид", "Мила", "Тарас", "Рита"];
const CALLERS: [number: string, name: string][] = [
  ["79000000412", "Марфа"],
  ["79000000417", "Прохор"],
  ["79000000425", "Аглая"],
];
const AGENTS: [kind: string, name: string, description: string][] = [
  ["recipes", "Рецепты", "Знает, что испечь из того, что осталось"],
  ["reviews", "Отзывы", "Отвечает на отзывы в нашем тоне"],
  ["shifts", "Смены", "Собирает график на неделю"],
];

/** What older workspaces have in place of bridges and bots. */
export function seedChannels(seeding: Seeding): void {
  const { now, random, world } = seeding;
  const add = (key: string, name: string, description: string, globalId: string): Channel => {
    const id = seeding.placeId(`channel ${key}`);
    const channel: Channel = {
      id,
      name,
      description,
      globalId,
      userIds: [],
      agentIds: [],
      adminIds: [seeding.person("olga")],
      threads: new Map(),
      address: takeAddress(world, id),
    };
    world.channels.set(id, channel);
    world.keys.set(key, { type: "channel", id, path: `/channels/${id}` });
    return channel;
  };
  const fill = (channel: Channel, id: string, title: string, lines: string[], endedAgo: number) => {
    const visitor = channelVisitor({ id, title });
    const messages = lines.map((text, index): ChannelMessage => {
      const createdAt = now - endedAgo - (lines.length - index) * random.between(1, 5) * MINUTE;
      const author = index % 2 ? channelAuthor(channel) : visitor;
      const name = `channel message ${channel.id} ${id} ${index}`;
      return { id: seeding.id(name), author, text, createdAt, repliedId: null, attachments: [] };
    });
    channel.threads.set(id, { id, title, linkedThreadId: null, messages, call: null });
  };

  const phone = add("phone", "Телефон", "Линия для пекарен", "phone-line");
  CALLERS.forEach(([number, name], index) => {
    fill(phone, number, name, ["Звонок: 3 минуты", "Перезвонили, всё решили."], (index * 90 + 30) * MINUTE);
  });
  const linked = phone.threads.get(CALLERS[0]?.[0] ?? "");
  if (linked) linked.linkedThreadId = world.keys.get("shared")?.id ?? null;

  const site = add("site", "Чат на сайте", "Посетители спрашивают, мы отвечаем", "site-chat");
  VISITORS.forEach((name, index) => {
    const problem = PROBLEMS[(index * 3 + 1) % PROBLEMS.length];
    const lines = problem ? [problem.asks, ...problem.replies].slice(0, 1 + (index % 4)) : [];
    fill(site, `Visitor-${index + 1}`, name, lines, (index * index * 23 + 8) * MINUTE);
  });

  for (const [kind, name, description] of AGENTS) {
    const id = seeding.placeId(`agent ${kind}`);
    const adminIds = [seeding.person("kira")];
    world.agents.set(id, {
      id,
      globalId: kind,
      name,
      description,
      adminIds,
      address: takeAddress(world, id),
    });
    world.keys.set(`agent-${kind}`, { type: "agent", id, path: `/agents/${id}` });
  }
}
