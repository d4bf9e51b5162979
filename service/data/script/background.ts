import { readThread } from "../changes/readThread.ts";
import { sendMessage } from "../changes/sendMessage.ts";
import { setTyping } from "../changes/typing.ts";
import type { World } from "../world.ts";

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

/** A quiet talk that goes on whether anybody takes part or not. */
export function talkOn(world: World): void {
  const pause = (20_000 + Math.random() * 40_000) / world.script.speed;
  const undo = world.later(pause, () => {
    if (!world.script.background) return;
    say(world);
    talkOn(world);
  });
  world.script.stopTalk = undo;
}

function say(world: World): void {
  const place = Math.random() < 0.7 ? "team" : "long";
  const thread = world.threads.get(world.keys.get(place)?.id ?? "");
  const viewers = ["owner", "admin", "member"].map((key) => world.keys.get(key)?.id);
  // People who may be somebody's browser don't speak by themselves.
  const speakers = thread?.userIds.filter((id) => !viewers.includes(id)) ?? [];
  const speaker = speakers[Math.floor(Math.random() * speakers.length)];
  if (!thread || !speaker) return;
  const text = LINES[world.script.said++ % LINES.length] ?? "";
  readThread(world, thread, speaker);
  setTyping(world, thread, speaker, true);
  world.later(2500 / world.script.speed, () => {
    setTyping(world, thread, speaker, false);
    sendMessage(world, speaker, thread, { text });
  });
}
