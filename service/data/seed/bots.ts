/*
 * Adds a helper bot tied to the assistant's installation and a personal chat in which it talks
 * with the owner. seedBots must run before seedBotChat, which finds the bot through the "helper"
 * key and would otherwise write under an empty id.
 */
import { writeBlock } from "../fencedBlocks.ts";
import { SAMPLE_CARD } from "../script/cards.ts";
import { DAY, HOUR, type Seeding } from "./seeding.ts";

export function seedBots(seeding: Seeding): void {
  const { now, world } = seeding;
  const id = seeding.id("bot helper");
  world.bots.set(id, {
    id,
    key: "helper",
    name: "Помощник",
    avatarUrl: null,
    appId: seeding.id("installation assistant"),
    capabilities: ["composer_assistant"],
    createdAt: now - 60 * DAY,
  });
  world.keys.set("helper", { type: "digital_user", id, path: `/digital-users/${id}` });
}

export function seedBotChat(seeding: Seeding): void {
  const { now, world } = seeding;
  const bot = { kind: "digital_user", id: world.keys.get("helper")?.id ?? "" } as const;
  const chat = seeding.thread("bot-chat", {
    type: "PERSONAL_CHAT",
    createdAt: now - 30 * DAY,
    userIds: [seeding.person("owner")],
    bots: [{ id: bot.id, role: "USER" }],
  });
  const say = (ago: number, text: string) =>
    seeding.write(chat, bot, now - ago, { type: "digital_message", text });
  say(27 * HOUR, "Здравствуйте! Напоминаю о встречах, собираю отчёты и спрашиваю про обед.");
  seeding.write(chat, seeding.user("owner"), now - 26 * HOUR, "Тогда спроси про обед!");
  // The time is 5000 less than that of the owner's message, so the card lands just after it, as
  // the answer.
  say(26 * HOUR - 5000, writeBlock("qlo-card", SAMPLE_CARD));
  seeding.settle(chat);
  seeding.read(chat, ["owner"]);
}
