/*
 * Seeds one very long thread and sets how far each person has read it. The thread is created
 * first, because the ids of its messages are derived from its own id; then its log is replaced by
 * one that is filled from a callback. Filling spreads moments over the past days, then walks the
 * sequences from 1 to the head and gives each either a message or a removal record. The read marks
 * and unseen reactions are set apart from that walk and match it only through the constants and
 * the way ids are built.
 */
import { mentionsIn } from "../mentions.ts";
import type { MessageLog, RemovedMessage } from "../messageLog.ts";
import { MessageLog as Log } from "../messageLog.ts";
import { newMessage } from "../newThread.ts";
import type { Message, Stream } from "../records.ts";
import { threadState } from "../states.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";
import { BAKERIES } from "./supportTalks.ts";

const KEPT = 5000;
const DELETED = 30;
/**
 * Removed messages keep their sequence, so the last one is 5030 although 5000 messages remain.
 */
const HEAD = KEPT + DELETED;
/**
 * The owner has read up to 4800; 4801 to 5030 are unread for him.
 */
const UNREAD = 230;
/** Own messages of the viewer that got a reaction he hasn't seen. */
const REACTED = [HEAD - UNREAD - 40, HEAD - UNREAD - 31, HEAD - UNREAD - 18, HEAD - UNREAD - 7];
/**
 * Counted back from the head, and all less than UNREAD away from it, so that each mention (4809 to
 * 5018) is among the unread messages.
 */
const MENTIONED = [HEAD - 221, HEAD - 190, HEAD - 142, HEAD - 96, HEAD - 41, HEAD - 12];

const PEOPLE = [
  "owner",
  "admin",
  "member",
  "kira",
  "ilya",
  "sofya",
  "timur",
  "alina",
  "olga",
  "artyom",
  "emma",
  "stepan",
];

const OPENERS = [
  "Доброе утро! Сегодня начинаем с «{b}».",
  "Кто сегодня на связи с «{b}»?",
  "Из «{b}» спрашивают, когда будет {t}.",
  "{t}: берём на этой неделе или ждём?",
  "Посчитали заказы за вчера: {n}.",
  "Всем привет! {t} снова в списке жалоб.",
  "В «{b}» привезли новую печь, просят обновить меню.",
  "Напоминаю про встречу в {h}:00.",
  "Нужен ещё один взгляд: {t}.",
  "Только что звонили из «{b}», довольны.",
  "{n} заказов за утро, это рекорд недели.",
  "Есть идея: {t} можно сделать гораздо проще.",
];
const REPLIES = [
  "Беру на себя.",
  "Согласна с этим планом, только не в пятницу.",
  "А если спросить у самих пекарей?",
  "Уже смотрим. Похоже, дело в настройках.",
  "Готово, проверьте, пожалуйста.",
  "Проверено, всё работает.",
  "Отличная новость!",
  "Давайте обсудим на встрече.",
  "Это займёт день, может быть два.",
  "Не вижу проблемы, можно включать.",
  "У «{b}» то же самое.",
  "Записано, вернёмся к этому завтра.",
  "Добавлю в список и напишу, когда будет ясность.",
  "Там {n} строк, но половину можно удалить.",
  "Спасибо!",
  "Ого, {n}?",
  "Да.",
  "Нет, это про {t}.",
  "Хорошо, тогда жду до {h}:00.",
  "Попробовали ещё раз: теперь быстрее раза в два.",
  "Можно показать это «{b}» уже сегодня?",
  "Лучше сначала на одной пекарне.",
  "👍",
  "Пирожки в холле, кто успеет.",
  "Сейчас на линии, отвечу через полчаса.",
  "Подробности в документе, там же и сроки.",
  "По цифрам видно, что вечером заказывают вдвое больше. Утром берут хлеб, вечером сладкое, и это повторяется каждую неделю, кроме понедельника.",
  "Кажется, стоит написать покупателям заранее, чтобы никто не ждал зря. Текст набросаю и покажу здесь.",
];
const THINGS = [
  "печать чеков",
  "карта доставки",
  "скидка на вечер",
  "график работы",
  "новая корзина",
  "поиск по каталогу",
  "отчёт за неделю",
  "экран кухни",
  "оплата картой",
  "возврат денег",
  "список сотрудников",
  "учёт муки",
];

/** Five thousand messages over ninety days: bursts, quiet days, answers to what was said long ago. */
function makeLongLog(seeding: Seeding, threadId: string): MessageLog {
  // The head is stated here apart from the messages, so it has to equal the last sequence that
  // writeLong gives out.
  return new Log({ head: HEAD, fill: () => writeLong(seeding, threadId) });
}

function writeLong(seeding: Seeding, threadId: string): { messages: Message[]; removed: RemovedMessage[] } {
  const { now } = seeding;
  const { random } = seeding.of("long");
  const times = burstTimes(seeding.of("long times"));
  const authors = PEOPLE.map((key) => seeding.user(key));
  // The viewer has to stay first in PEOPLE: this line and the choice of authors for unread
  // messages rely on index 0 being the owner.
  const [owner] = authors;
  if (!owner) return { messages: [], removed: [] };
  // Each slot is drawn anew, so one letter used twice in a text may give two different values. A
  // letter other than b, t or h becomes a number from 12 to 980.
  const fill = (text: string) =>
    text.replace(/\{(\w)\}/g, (_, slot) => {
      if (slot === "b") return random.pick(BAKERIES);
      if (slot === "t") return random.pick(THINGS);
      return String(slot === "h" ? random.between(10, 18) : random.between(12, 980));
    });
  // seedLong builds the same key for unseen reactions; if the two differ, those reactions point to
  // no message.
  const idOf = (sequence: number) => seeding.id(`message ${threadId} ${sequence}`);

  const messages: Message[] = [];
  const removed: RemovedMessage[] = [];
  const gone = new Set<number>();
  const authorIds: string[] = [];
  // A number drawn twice doesn't make the set grow, hence a loop on its size. The range ends at
  // 4740, below the first entry of REACTED (4760), so no removal hits a message that has a set
  // part to play.
  while (gone.size < DELETED) gone.add(random.between(200, HEAD - UNREAD - 60));

  let author = owner;
  let opensTalk = true;
  for (let sequence = 1; sequence <= HEAD; sequence += 1) {
    const createdAt = times[sequence - 1] ?? now;
    // The first message has no predecessor and is measured from 0, which makes the pause huge and
    // lets it open a talk.
    const pause = createdAt - (times[sequence - 2] ?? 0);
    opensTalk = pause > 2 * HOUR;
    // Within a talk the last author goes on in 28 of 100 cases, which gives runs of messages by
    // one person.
    if (opensTalk || random.chance(0.72)) author = random.pick(authors);
    const isUnread = sequence > HEAD - UNREAD;
    // No unread message may be the viewer's own. The sum skips index 0: sequence 4801 leaves 5
    // when divided by 11 and goes to index 6, timur.
    if (isUnread && author === owner) author = authors[1 + (sequence % (authors.length - 1))] ?? author;
    if (REACTED.includes(sequence)) author = owner;
    // Noted before the check for removal, so the list has no gaps from sequence 1 on.
    authorIds[sequence] = author.id;
    if (gone.has(sequence)) {
      removed.push({ id: idOf(sequence), sequence, at: Math.min(createdAt + HOUR, now) });
      continue;
    }
    let text = fill(random.pick(opensTalk ? OPENERS : REPLIES));
    // Has to follow the filling, since a text may begin with a slot and THINGS are in lower case:
    // "{t}: берём" becomes "Печать чеков: берём".
    text = text.charAt(0).toUpperCase() + text.slice(1);
    // Put in before mentionsIn reads the text below, so that the message's mentions are taken from
    // the text with the tag.
    if (MENTIONED.includes(sequence)) text = `@[user:${owner.id}] ${text}`;
    const reachesBack = !isUnread && sequence > 50 && random.chance(0.05);
    // One answer in five reaches back to anywhere in the log, the others at most 40 messages.
    // Since sequence is above 50 here, the target stays at 1 or higher; 0 means no answer.
    const back = reachesBack ? random.between(1, random.chance(0.2) ? sequence - 1 : 40) : 0;
    const message = newMessage({
      id: idOf(sequence),
      author,
      createdAt,
      text,
      mentions: mentionsIn(seeding.world, text),
    });
    // An answer to a removed message is dropped, and the text stays as a plain message.
    if (back && !gone.has(sequence - back)) {
      message.repliedId = idOf(sequence - back);
      const quoted = authorIds[sequence - back];
      if (quoted) message.mentions.push(quoted);
    }
    if (random.chance(0.015)) message.updatedAt = createdAt + random.between(1, 20) * MINUTE;
    if (REACTED.includes(sequence) || random.chance(0.04)) {
      // Whoever reacts is drawn from the others, so nobody reacts to his own message.
      const from = random.pick(authors.filter((other) => other !== author));
      message.reactions.push({
        emoji: random.pick(["👍", "❤️", "😂", "🔥", "🎉", "🥐"]),
        userId: from.id,
        at: createdAt + MINUTE,
      });
    }
    messages.push({ ...message, sequence });
  }
  return { messages, removed };
}

/**
 * Rising moments: talks of a few to a few dozen messages, fewer at weekends, none at night.
 * Every world opens at one in the afternoon of theirs: else the order of a list of chats would go by the clock.
 */
function burstTimes({ now, random }: Seeding): number[] {
  const times: number[] = [];
  for (let day = 90; day >= 0; day -= 1) {
    const midnight = now - day * DAY - 13 * HOUR;
    const isQuiet = day % 7 === 2 || day % 7 === 3;
    const talks = isQuiet ? random.between(0, 1) : random.between(3, 6);
    for (let talk = 0; talk < talks; talk += 1) {
      // Talks start two hours apart from six in the morning, so a sixth one starts between 16:00
      // and 16:50.
      let at = midnight + (6 + talk * 2) * HOUR + random.between(0, 50) * MINUTE;
      for (let left = random.between(8, 26); left > 0; left -= 1) {
        at += random.between(4, 170) * 1000;
        times.push(at);
      }
    }
  }
  // Whatever chance has given is thinned or filled up to exactly the head, and ends a little before now.
  const past = times.filter((at) => at < now - 4 * MINUTE).sort((a, b) => a - b);
  return Array.from({ length: HEAD }, (_, index) => {
    // Stretches the sorted moments over the head by interpolation. With 2516 of them a step is
    // 0.5, so index 1 falls halfway between the first two; with 10,061 it is 2, and every second
    // one is taken. The order is kept either way.
    const place = (index / HEAD) * (past.length - 1);
    const [before = now, after = now] = [past[Math.floor(place)], past[Math.ceil(place)]];
    return Math.round(before + (after - before) * (place % 1));
  });
}

export function seedLong(seeding: Seeding, dev: Stream): void {
  const { now } = seeding;
  const placements = [{ streamId: dev.id, statusId: dev.statuses[1]?.id ?? null, position: 90 }];
  const thread = seeding.thread("long", {
    type: "STREAM_THREAD",
    title: "Общий разговор",
    createdAt: now - 90 * DAY,
    userIds: PEOPLE.map((key) => seeding.person(key)),
    placements,
  });
  thread.log = makeLongLog(seeding, thread.id);
  thread.updatedAt = now - 5 * MINUTE;
  thread.readBefore = HEAD;
  for (const key of PEOPLE) {
    // Everyone but the owner has read to the end; his mark stops UNREAD messages earlier.
    const sequence = key === "owner" ? HEAD - UNREAD : HEAD;
    threadState(thread, seeding.person(key)).reads.push({ sequence, at: now - 3 * MINUTE });
  }
  const { unseenReactions } = threadState(thread, seeding.person("owner"));
  for (const sequence of REACTED) unseenReactions.add(seeding.id(`message ${thread.id} ${sequence}`));
}
