/*
 * Lets Kira and the bots react to a message that was just heard. Kira first filters out what is
 * not meant for her, then after a pause either runs the first matching command or takes a plain
 * answer, shows typing and posts. A bot replies to a person who is alone with it, and marks a
 * choice on its own card by editing that message. Pauses are divided by the script's speed, and
 * since the thread can change meanwhile, Kira checks after each pause that the message still
 * stands.
 */
import { deleteMessage, editMessage, pinMessage, react } from "../changes/changeMessage.ts";
import { readThread } from "../changes/readThread.ts";
import { type NewMessage, postMessage } from "../changes/sendMessage.ts";
import { setTyping } from "../changes/typing.ts";
import { readBlock, writeBlock } from "../fencedBlocks.ts";
import { newId } from "../ids.ts";
import { withoutMentions } from "../mentions.ts";
import type { AuthorRef, Message, Thread } from "../records.ts";
import { seesMessage, seesThread } from "../rights.ts";
import { voiceNote } from "../samples.ts";
import { drawScenery } from "../scenery.ts";
import { stickerView } from "../views/stickers.ts";
import type { World } from "../world.ts";
import { answerTo } from "./answers.ts";
import { callBack } from "./calls.ts";
import { answeredCard, SHOWCASE_CARD } from "./cards.ts";
import { pick } from "./pick.ts";
import { hasWord } from "./words.ts";

const messagesOf = (thread: Thread, userId: string) =>
  thread.log.all.filter(({ author, type }) => author?.id === userId && type === "message");

/** Words that make her do one thing instead of answering. */
const COMMANDS: [
  word: RegExp,
  act: (world: World, thread: Thread, kira: string, heard: Message) => NewMessage | null,
][] = [
  [/молчи/i, () => null],
  [
    /исправь/i,
    (world, thread, kira) => {
      // Cards and messages without text are passed over, as the suffix is meant for plain text.
      const last = messagesOf(thread, kira).findLast(({ text }) => text && !readBlock(text, "qlo-card"));
      if (!last) return { text: "Нечего исправлять: здесь ещё нет моих сообщений." };
      editMessage(world, thread, last, `${last.text} (исправлено)`);
      return null;
    },
  ],
  [
    /удали/i,
    (world, thread, kira) => {
      // Unlike the correction above, this takes her latest message whatever it holds, and does
      // nothing if there is none.
      const last = messagesOf(thread, kira).at(-1);
      if (last) deleteMessage(world, thread, last);
      return null;
    },
  ],
  [
    /много\s+\d+/i,
    (world, thread, kira, heard) => {
      // "много 5000" is cut to 1000. Should the raw text not match here, the count is NaN and the
      // loop below does not run.
      const count = Math.min(Number(/много\s+(\d+)/i.exec(heard.text ?? "")?.[1]), 1000);
      const author: AuthorRef = { kind: "user", id: kira };
      for (let number = 1; number <= count; number += 1) {
        const text = `${number}. ${answerTo("")}`;
        // Posted directly, so these messages come at once, without typing in between.
        postMessage(world, author, thread, { text, streamId: heard.scopeStreamId });
      }
      return null;
    },
  ],
  [
    /упомяни/i,
    (_world, _thread, _kira, { author }) => ({ text: `@[user:${author?.id}], смотри, тебя зовут!` }),
  ],
  [
    /реакци[юяи]/i,
    (world, thread, kira, heard) => {
      react(world, thread, heard, kira, pick(["👍", "❤️", "🔥", "🎉", "😂"]), true);
      return null;
    },
  ],
  [
    /закрепи/i,
    (world, thread, kira, heard) => {
      pinMessage(world, thread, heard, kira, true);
      return null;
    },
  ],
  [/карточк[ауи]/i, () => ({ text: writeBlock("qlo-card", SHOWCASE_CARD) })],
  [
    /позвони/i,
    (world, thread, kira, { author }) => {
      if (author) callBack(world, thread, kira, author.id);
      return null;
    },
  ],
  [/голос(ом|овое)?/i, (world) => ({ attachments: [voiceNote(world.clock.now())] })],
  [
    /фото(графи[юя])?/i,
    (_world, _thread, _kira, { sequence }) => ({ text: "Вот, вид из окна:", attachments: [photo(sequence)] }),
  ],
  [
    /стикеры?/i,
    (world) => {
      const sticker = pick([...world.stickerPacks.values()].flatMap(({ stickers }) => stickers));
      // Without a media address or any sticker, a plain emoji takes its place.
      return world.mediaUrl && sticker
        ? { extras: { sticker: stickerView(world, sticker) } }
        : { text: "🥐" };
    },
  ],
];

/**
 * Defined after the commands that use it, which works because they read it only when run. The
 * picture itself is not painted until its bytes are needed.
 */
const photo = (number: number) => ({
  id: newId(),
  type: "MEDIA" as const,
  name: "вид из окна",
  extension: "png",
  width: 1200,
  height: 800,
  content: drawScenery(number, 1200, 800),
});

/**
 * Compares by identity, so a thread or message that was removed or replaced under the same id no
 * longer counts. Rights are asked anew as well, since she may have lost access during a pause.
 */
const hears = (world: World, thread: Thread, message: Message, userId: string) =>
  world.threads.get(thread.id) === thread &&
  thread.log.get(message.id) === message &&
  seesThread(world, thread, userId) &&
  seesMessage(world, thread, message, userId);

/** In her own chat she answers everybody, elsewhere only when she is meant. */
export function hearAsKira(world: World, thread: Thread, heard: Message): void {
  const kira = world.keys.get("kira")?.id;
  // Leaving out her own messages and those not written by a user keeps her from answering herself
  // or the bots without end.
  const isTalk = heard.type === "message" && heard.author?.kind === "user" && heard.author.id !== kira;
  if (!kira || !isTalk || heard.extras.mirror || !hears(world, thread, heard, kira)) return;
  if (thread.type !== "PERSONAL_CHAT" && !heard.mentions.includes(kira)) return;
  const { speed } = world.script;
  const wait = (ms: number, run: () => void) => world.later(ms / speed, run);
  const text = withoutMentions(heard.text);

  wait(1000, () => {
    if (!hears(world, thread, heard, kira)) return;
    readThread(world, thread, kira);
    // Mentions are stripped before matching, so a name in one cannot set off a command.
    const command = COMMANDS.find(([word]) => hasWord(text, word));
    // A command acts right here, after the first second; only its reply waits for the typing
    // below.
    const reply = command ? command[1](world, thread, kira, heard) : { text: answerTo(text) };
    if (!reply) return;
    if (!command && Math.random() < 0.15) react(world, thread, heard, kira, pick(["👍", "❤️", "😄"]), true);
    setTyping(world, thread, kira, true);
    // Typing takes 2 seconds plus 25 ms per character: 40 characters make 3 seconds, and from 120
    // on it stays at 5.
    wait(2000 + Math.min((reply.text?.length ?? 0) * 25, 3000), () => {
      // Typing ends before the check, or it would stay on when the message has gone meanwhile.
      setTyping(world, thread, kira, false);
      if (!hears(world, thread, heard, kira)) return;
      // In a personal chat it is plain what she answers; elsewhere the reply points to the
      // message.
      const repliedId = thread.type === "PERSONAL_CHAT" ? null : heard.id;
      const streamId = heard.scopeStreamId;
      postMessage(world, { kind: "user", id: kira }, thread, { ...reply, repliedId, streamId });
    });
  });
}

const BOT_ANSWERS = [
  "Здравствуйте! Напоминаю о встречах, собираю отчёты и спрашиваю про обед.",
  "Записано. Напомню за десять минут.",
  "Отчёт соберу к вечеру.",
  "Этого я ещё не умею, но уже учусь.",
];

/** A bot answers what is chosen on its card by showing it there, and whoever is alone with it: a newcomer knows nobody else. */
export function hearAsBot(world: World, thread: Thread, heard: Message): void {
  const [bot] = thread.bots;
  if (bot && thread.userIds.length === 1 && heard.type === "message" && heard.author?.kind === "user") {
    // The number of the bot's earlier entries picks the answer: none gives the greeting, three
    // gives the last one, and from four on it is chance.
    const answered = thread.log.all.filter(({ author }) => author?.id === bot.id).length;
    const text = BOT_ANSWERS[answered] ?? pick(BOT_ANSWERS);
    world.later(1500 / world.script.speed, () => {
      postMessage(world, { kind: "digital_user", id: bot.id }, thread, { text });
    });
  }
  // A press arrives as a message of its own, whose block names the card's message in `msg` and the
  // chosen item in `id`.
  const action = readBlock(heard.text, "qlo-action");
  const card =
    heard.type === "digital_message_user_action" && action ? thread.log.get(String(action.msg)) : undefined;
  const shown = readBlock(card?.text ?? null, "qlo-card");
  if (!card || !shown || !action) return;
  world.later(700 / world.script.speed, () => {
    // The card may have been removed or replaced during the pause; then there is nothing to edit.
    if (thread.log.get(card.id) !== card) return;
    editMessage(world, thread, card, writeBlock("qlo-card", answeredCard(shown, String(action.id))));
  });
}
