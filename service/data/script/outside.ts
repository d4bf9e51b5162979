/*
 * Plays whoever is at the far end of a thread that is bridged to the outside. A message from a
 * user leads either to a build, which shows its phases as thinking and ends in a posted result, or
 * to a plain answer that is read, typed and posted. A pressed button takes the same answering path
 * with a fixed text.
 */
import { stopOf } from "../apps.ts";
import { endThinking, peerAuthor, peerReads, peerTypes, think } from "../changes/bridges.ts";
import { postMessage } from "../changes/sendMessage.ts";
import type { BridgeDialog, Message, Thread } from "../records.ts";
import { dialogOf } from "../views/bridges.ts";
import type { World } from "../world.ts";
import { answerTo } from "./answers.ts";
import { pick } from "./pick.ts";

const PHASES = ["Читаю описание…", "Собираю экраны…", "Проверяю, что всё нажимается…"];
const PHASE_MS = 1500;
const BUILT = [
  "Готово! Первый экран можно открыть. Что добавить дальше?",
  "Сделано. Кнопка теперь крупнее и не прячется на телефоне.",
  "Собрал. Если что-то не так, опишите своими словами, поправлю.",
];

/** People outside answer, and the builder builds; letters are answered by nobody so soon. */
export function hearOutside(world: World, thread: Thread, heard: Message): void {
  const dialog = dialogOf(world, thread);
  const bridge = world.bridges.get(thread.outside?.bridgeId ?? "");
  // No dialog, no bridge, an author who is not a user, or a stop reported for the installation:
  // each of these means silence.
  if (!dialog || !bridge || heard.author?.kind !== "user" || stopOf(world, bridge.installationId)) return;
  if (bridge.isBuilder) build(world, dialog);
  else if (!dialog.customData.mail) answer(world, dialog, answerTo(heard.text ?? ""));
}

function answer(world: World, dialog: BridgeDialog, text: string): void {
  const wait = (ms: number, run: () => void) => world.later(ms / world.script.speed, run);
  wait(1200, () => {
    peerReads(world, dialog);
    peerTypes(world, dialog, true);
    wait(2500, () => {
      peerTypes(world, dialog, false);
      postMessage(world, peerAuthor(dialog), dialog.thread, { text });
    });
  });
}

function build(world: World, dialog: BridgeDialog): void {
  endThinking(world, dialog, null);
  const { speed } = world.script;
  // At speed 1 the phases appear after 300, 1800 and 3300 ms and the result after 4800. The 300 ms
  // are not scaled: at speed 2 the result comes after 2550.
  const steps = PHASES.map((phase, at) =>
    world.later((at * PHASE_MS) / speed + 300, () => think(world, dialog, phase)),
  );
  const finish = world.later((PHASES.length * PHASE_MS) / speed + 300, () => {
    endThinking(world, dialog, null);
    postMessage(world, peerAuthor(dialog), dialog.thread, { text: pick(BUILT) });
  });
  // Hands the cancelling of this build to the dialog. It covers the final timer too, so a stopped
  // build posts no result.
  dialog.stopThinking = () => {
    for (const undo of [...steps, finish]) undo();
  };
}

/**
 * Goes straight to `answer`, without the checks that `hearOutside` makes for messages.
 */
export const hearButton = (world: World, dialog: BridgeDialog, _userId: string, label: string): void =>
  answer(world, dialog, `Вижу ваш выбор: «${label}». Спасибо!`);
