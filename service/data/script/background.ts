/*
 * Makes the simulated people chat, come and go, and move tasks while nobody drives them. One timer
 * runs at a time: each tick raises `script.said`, acts according to that count, and sets the next
 * timer. The count also selects the chat, the line and the task title, while the people are drawn
 * by chance from those `isPlayed` lets through. Starting it twice would run two chains, so the
 * caller has to stop a running one first.
 */
import { announcePresence } from "../../socket/presence.ts";
import { readThread } from "../changes/readThread.ts";
import { sendMessage } from "../changes/sendMessage.ts";
import { createStreamThread, setStatus } from "../changes/streamThreads.ts";
import { tellThreadChanged } from "../changes/threadEvents.ts";
import { setTyping } from "../changes/typing.ts";
import type { Thread } from "../records.ts";
import { threadsOfStream } from "../unread.ts";
import type { World } from "../world.ts";
import { pick } from "./pick.ts";

/**
 * Lines come in pairs, an even index and the odd one after it. Keep their number even, or the
 * pairs fall apart between chats once the list wraps.
 */
const LINES = [
  "Кто сегодня едет в «Колосок»?",
  "Я еду, могу захватить документы.",
  "Заказов сегодня больше обычного.",
  "Проверяю новую корзину, пока всё хорошо.",
  "У кого ключ от переговорной?",
  "На подоконнике, под фикусом.",
  "Печь в «Сдобе» починили!",
  "Отлично, включаю им приём заказов.",
  "Напоминаю: в четыре показываем новую карту.",
  "Буду через десять минут.",
  "Кофе закончился. Это не учебная тревога.",
  "Уже заказан, привезут к трём.",
  "Пекарня в Омске спрашивает про печать чеков.",
  "Отвечаю им прямо сейчас.",
  "Сегодня ни одной жалобы, даже странно.",
  "Не сглазь 🙂",
];

const TASKS = [
  "Проверить печать в «Калаче»",
  "Обновить фотографии «Слойки»",
  "Скидка для постоянных покупателей",
  "Письмо пекарням о новой карте",
  "Звук заказа снова тихий",
];

/** People who may be somebody's browser don't do anything by themselves. */
const isPlayed = (world: World, id: string) => {
  // Someone without a key, with one of the three listed keys, or connected right now is left
  // alone.
  const key = world.people.get(id)?.key;
  return key !== undefined && !["owner", "admin", "member"].includes(key) && !world.publisher.isConnected(id);
};

/** A quiet life that goes on whether anybody takes part or not. */
export function liveOn(world: World): void {
  const pause = (20_000 + Math.random() * 40_000) / world.script.speed;
  // `stopLife` holds the cancel function of the latest timer, so it is replaced on every round.
  world.script.stopLife = world.later(pause, () => {
    if (!world.script.background) return;
    world.script.said += 1;
    say(world);
    // Tick 15 does all three things: it says a line, changes somebody's presence and works on the
    // board.
    if (world.script.said % 3 === 0) comeOrGo(world);
    if (world.script.said % 5 === 0) workOn(world);
    liveOn(world);
  });
}

function say(world: World): void {
  // Two lines in a row belong together.
  const place = Math.floor(world.script.said / 2) % 3 ? "team" : "long";
  const thread = world.threads.get(world.keys.get(place)?.id ?? "");
  // Leaving out the newest author makes the next line come from somebody else.
  const before = thread?.log.newest()?.author?.id;
  const speaker = thread && pick(thread.userIds.filter((id) => isPlayed(world, id) && id !== before));
  if (!speaker) return;
  const text = LINES[world.script.said % LINES.length] ?? "";
  announcePresence(world, speaker, true);
  readThread(world, thread, speaker);
  setTyping(world, thread, speaker, true);
  world.later(2500 / world.script.speed, () => {
    setTyping(world, thread, speaker, false);
    sendMessage(world, speaker, thread, { text });
  });
}

function comeOrGo(world: World): void {
  const person = pick(
    [...world.people.values()].filter(
      ({ id, key }) => world.roles.has(id) && key !== "kira" && isPlayed(world, id),
    ),
  );
  if (person) announcePresence(world, person.id, !person.isOnline);
}

/** A task appears on the board, or goes one column further. */
function workOn(world: World): void {
  const dev = world.streams.get(world.keys.get("dev")?.id ?? "");
  const worker = dev && pick(dev.userIds.filter((id) => isPlayed(world, id)));
  if (!worker) return;
  announcePresence(world, worker, true);
  const placeOf = (thread: Thread) => thread.placements.find(({ streamId }) => streamId === dev.id);
  const open = dev.statuses.filter(({ enabled }) => enabled);
  // Tasks in the last enabled column have nowhere to go, so they are not candidates; this also
  // guarantees that `at + 1` below exists.
  const moving = pick(
    [...threadsOfStream(world, dev.id)].filter((thread) =>
      open.slice(0, -1).some(({ id }) => id === placeOf(thread)?.statusId),
    ),
  );
  const title = TASKS[Math.floor(world.script.said / 10) % TASKS.length] ?? "";
  // Only multiples of 5 get here: 10 and 20 create a task, 5 and 15 move one, or create one when
  // nothing can move.
  if (world.script.said % 10 === 0 || !moving) {
    createStreamThread(world, worker, dev, { title });
    return;
  }
  const at = open.findIndex(({ id }) => id === placeOf(moving)?.statusId);
  setStatus(world, moving, worker, dev, open[at + 1]?.id ?? null);
  tellThreadChanged(world, moving);
}
