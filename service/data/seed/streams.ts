/*
 * Builds the demo streams with their threads, statuses, fields, pins and unread marks. Control
 * goes from seedStreams to makeStream, which registers a stream, and then to talkThread, which
 * writes a talk into a thread and leaves it read; leaveUnread comes after that and takes some of
 * the reading back for the owner. The streams draw from separate sources of chance but write into
 * the same world, where positions follow the order of creation. People and roles must be there
 * beforehand.
 */
import { memberNumber } from "../memberNumbers.ts";
import type { CustomField, FieldOption, Status, Stream, Thread } from "../records.ts";
import { streamState } from "../states.ts";
import { DEV_TALKS, type Talk } from "./devTalks.ts";
import { drawEmblem } from "./emblems.ts";
import { DAY, HOUR, MINUTE, type Seeding } from "./seeding.ts";
import { SMALL_STREAMS, type StatusPlan, type StreamPlan } from "./smallStreams.ts";
import { BAKERIES, PROBLEMS } from "./supportTalks.ts";

/**
 * Talks name these by index, so the order is fixed. Streams without statuses of their own take the
 * first four, which leaves out the disabled one at the end.
 */
const STATUSES: StatusPlan[] = [
  ["Новые", "#8A94A6"],
  ["В работе", "#3B82F6"],
  ["Проверка", "#F59E0B"],
  ["Готово", "#22A06B", true],
  ["Отложено", "#A78BFA", false, true],
];

const SUPPORT_STATUSES: StatusPlan[] = [
  ["Новые", "#EF4444"],
  ["Отвечаем", "#3B82F6"],
  ["Ждём ответа", "#F59E0B"],
  ["Решено", "#22A06B", true],
];

function newField(id: number, name: string, type: string, position: number): CustomField {
  return { id, name, type, position, enabled: true, isRequired: false, defaultValue: "", options: [] };
}

/**
 * Numbers come from the world's shared counter, so the order in which streams are made decides the
 * ids of their statuses.
 */
function statuses(seeding: Seeding, list: StatusPlan[]): Status[] {
  return list.map(([name, color, isDone = false, isOff = false], position) => ({
    id: seeding.world.nextNumber(),
    name,
    color,
    position,
    enabled: !isOff,
    isDone,
  }));
}

/**
 * Makes a stream and registers it under its id and its key. `rest` is spread last and wins over
 * what the plan gives.
 */
export function makeStream(seeding: Seeding, plan: StreamPlan, rest: Partial<Stream> = {}): Stream {
  const { now, world } = seeding;
  const id = seeding.placeId(`stream ${plan.key}`);
  let avatarUrl: string | null = null;
  if (plan.emblem) {
    const pictureId = seeding.id(`emblem ${plan.key}`);
    // The picture draws from a source of its own, so adding or dropping an emblem doesn't shift
    // the chance used for the stream's talks.
    world.avatars.set(pictureId, drawEmblem(seeding.of(`emblem ${plan.key}`).random, plan.emblem));
    avatarUrl = `/client-api/avatars/${pictureId}.svg`;
  }
  // `position` is the number of streams before this one is added, so the first gets 0. Without
  // `users`, everybody with a role is a member.
  const stream: Stream = {
    id,
    title: plan.title,
    description: plan.description,
    avatarUrl,
    position: world.streams.size,
    isPrivate: Boolean(plan.users),
    isSystem: false,
    membersOnlyThreads: false,
    callSettings: { recording: false, videoRecording: false, transcription: false, model: null },
    ownerId: seeding.person(plan.owner ?? "owner"),
    adminIds: (plan.admins ?? []).map((key) => seeding.person(key)),
    userIds: plan.users?.map((key) => seeding.person(key)) ?? [...world.roles.keys()],
    bots: [],
    statuses: statuses(seeding, plan.statuses ?? STATUSES.slice(0, 4)),
    fields: [newField(world.nextNumber(), "start_date", "DATETIME", 0)],
    savedFilters: [],
    inviteKeys: [],
    createdAt: now - 200 * DAY,
    states: new Map(),
    pinnedThreads: new Map(),
    ...rest,
  };
  world.streams.set(id, stream);
  world.keys.set(plan.key, { type: "stream", id, stream_id: id, path: `/streams/${id}` });
  return stream;
}

/**
 * Splits at the first ": ", so later colons stay in the text: "olga: Пишет «А»: нет" gives "olga"
 * and "Пишет «А»: нет". Each line needs that separator.
 */
const lineOf = (line: string): [who: string, text: string] => {
  const colon = line.indexOf(": ");
  return [line.slice(0, colon), line.slice(colon + 2)];
};

/** A thread of a stream with its talk, the last word `endedAgo` before now. */
export function talkThread(
  seeding: Seeding,
  stream: Stream,
  talk: Talk,
  name: string,
  endedAgo: number,
  isKey = false,
): Thread {
  const { now, random } = seeding;
  const lines = talk.lines.map(lineOf);
  const people = [...new Set(lines.map(([who]) => who))];
  // One pause before each line. These are drawn before the reading times, so a talk with one more
  // line shifts the later draws of the same seeding.
  const gaps = lines.map(() => random.between(2, 90) * MINUTE);
  // Goes back by the sum of the pauses, so that adding them one by one ends at `endedAgo`. With
  // pauses of 10 and 20 minutes and an end 60 minutes ago, it starts 90 minutes ago and the lines
  // fall 80 and 60 minutes ago.
  let at = now - endedAgo - gaps.reduce((sum, gap) => sum + gap, 0);
  const [first = "owner"] = people;
  // Counts the threads already in this column, which puts the new one at its end. It has to run
  // before the thread is added, or the thread would count itself.
  const position = [...seeding.world.threads.values()].filter(
    ({ placements: [place] }) =>
      place?.streamId === stream.id && place.statusId === stream.statuses[talk.status]?.id,
  ).length;
  const thread = seeding.thread(
    name,
    {
      type: "STREAM_THREAD",
      title: talk.title,
      createdAt: at - MINUTE,
      userIds: people.map((key) => seeding.person(key)),
      placements: [{ streamId: stream.id, statusId: stream.statuses[talk.status]?.id ?? null, position }],
      tags: (talk.tags ?? []).map((tag) => ({ id: seeding.id(`tag ${name} ${tag}`), tag })),
    },
    isKey,
  );
  // This opening message makes the log one longer than the talk, which matters when unread
  // messages are counted from the end.
  seeding.write(thread, seeding.user(first), at - MINUTE, {
    type: "thread_created",
    text: `Создан чат: ${talk.title}`,
  });
  lines.forEach(([who, text], index) => {
    at += gaps[index] ?? 0;
    seeding.write(thread, seeding.user(who), at, text);
  });
  thread.updatedAt = at;
  seeding.settle(thread);
  // The last speaker gets no mark of his own here; settling the thread has covered him.
  seeding.read(
    thread,
    people.filter((key) => key !== lines.at(-1)?.[0]),
  );
  return thread;
}

/** The newest `count` messages of the thread are new to the owner. */
export function leaveUnread(seeding: Seeding, thread: Thread, count: number): void {
  // The mark talkThread may have left at the end is dropped first, then a new one is set further
  // back. In a log of five messages a `count` of 2 puts it on the third. This must follow
  // talkThread, whose marks it replaces.
  const owner = seeding.person("owner");
  thread.states.delete(owner);
  seeding.read(thread, ["owner"], count);
}

function seedDev(seeding: Seeding): Stream {
  const { now, random, world } = seeding;
  const stream = makeStream(seeding, {
    key: "dev",
    title: "Разработка",
    description: "Всё, что мы строим и чиним. Срочное помечаем тегом #срочно.",
    emblem: "code",
    admins: ["admin", "ilya"],
    statuses: STATUSES,
  });
  const number = () => world.nextNumber();
  // The second option is the default one, such as "Обычная".
  const option = (name: string, position: number): FieldOption => ({
    id: number(),
    name,
    default: position === 1,
    enabled: true,
    position,
  });
  // The position is read before the push. makeStream has put the start date at 0, so "Ветка" gets
  // 1.
  const add = (name: string, type: string, options: string[] = []) => {
    const field = { ...newField(number(), name, type, stream.fields.length), options: options.map(option) };
    stream.fields.push(field);
    return field;
  };
  const branch = add("Ветка", "TEXT");
  const estimate = add("Оценка, часов", "NUMBER");
  const release = add("Дата выпуска", "DATE");
  const isPaid = add("Просил клиент", "BOOLEAN");
  const weight = add("Важность", "SELECT", ["Высокая", "Обычная", "Низкая"]);
  const platforms = add("Где видно", "MULTISELECT", ["Сайт", "Телефон", "Экран кухни"]);
  const reviewer = add("Проверяет", "USER");
  const watchers = add("Наблюдают", "USERS");
  const mockup = add("Макет", "LINK");
  const start = stream.fields[0];
  /** Values stand as clients send them, and with several workspaces these call people by their number. */
  const member = (key: string) => {
    const id = seeding.person(key);
    return memberNumber(seeding.world, id) ?? id;
  };

  // Overdue, due today, due this week, later, and none at all.
  const deadlines = [-3 * DAY, 5 * HOUR, 3 * DAY, 12 * DAY, null, -10 * DAY, null];
  // The age grows with the square of the index: the first talks ended 4, 13 and 40 minutes ago,
  // the eleventh about 15 hours ago. The remainders below spread the field values unevenly, so
  // that filled and empty fields both occur.
  DEV_TALKS.forEach((talk, index) => {
    const thread = talkThread(
      seeding,
      stream,
      talk,
      `dev-${index + 1}`,
      (index * index * 9 + 4) * MINUTE,
      true,
    );
    // The seven deadlines repeat, and a finished talk (status 3) gets none whatever its turn.
    const deadline = deadlines[index % deadlines.length] ?? null;
    thread.deadline = deadline === null || talk.status === 3 ? null : now + deadline;
    // Goes round the thread's own people: with three of them, index 4 takes the second. Without
    // any, the result is null.
    thread.responsibleId = thread.userIds[index % thread.userIds.length] ?? null;
    const set = (field: CustomField | undefined, value: unknown) =>
      field && thread.fields.set(field.id, value);
    if (index % 4 !== 3) set(start, now - ((index * 5) % 14) * DAY);
    if (index % 3 === 0) set(branch, `fix/order-${120 + index}`);
    if (index % 2 === 0) set(estimate, random.between(1, 40));
    if (index % 5 === 0) set(release, now + random.between(2, 20) * DAY);
    // Index 0 stores true and index 4 stores false, while index 1 stores nothing, so "no" and "not
    // filled in" both appear.
    if (index % 4 === 0) set(isPaid, index % 8 === 0);
    // Select fields hold the option's id, not its name. The urgent tag forces the first option;
    // otherwise index 4 gives 4 % 3 = 1, the second.
    set(weight, weight.options[talk.tags?.includes("срочно") ? 0 : index % 3]?.id);
    if (index % 3 === 1)
      set(
        platforms,
        platforms.options.slice(0, 1 + (index % 3)).map(({ id }) => id),
      );
    if (index % 4 === 1) set(reviewer, member("sofya"));
    if (index % 6 === 2) set(watchers, [member("admin"), member("olga")]);
    if (index % 7 === 3) set(mockup, "https://example.com/mockups/orders");
    if (index === 0) leaveUnread(seeding, thread, 2);
    if (index === 13) leaveUnread(seeding, thread, 1);
    if ([1, 7, 25].includes(index)) {
      const owner = seeding.person("owner");
      // Takes up the owner's existing map, so that a later pin adds to the earlier ones instead of
      // replacing them.
      const pins = stream.pinnedThreads.get(owner) ?? new Map<string, number>();
      stream.pinnedThreads.set(owner, pins.set(thread.id, now - index * HOUR));
    }
  });
  // The second status, "В работе"; the filter below needs its id, which is known once the stream
  // is made.
  const working = stream.statuses[1];
  stream.savedFilters = [
    [
      "Задачи Анны",
      [{ field: "responsible_user_id", operation: "one of", values: [seeding.person("owner")] }],
    ],
    [
      "Срочное в работе",
      [
        { field: "status", operation: "one of", values: [working?.id] },
        { field: "tags", operation: "one of", values: ["срочно"] },
      ],
    ],
  ].map(([name, filter], index) => ({
    id: seeding.id(`filter ${index}`),
    name: String(name),
    filter: filter as unknown[],
    createdAt: now - (10 - index) * DAY,
  }));
  return stream;
}

function seedSupport(seeding: Seeding): Stream {
  const { random } = seeding;
  const stream = makeStream(seeding, {
    key: "support",
    title: "Поддержка",
    description: "Вопросы пекарен. Отвечаем в течение часа.",
    emblem: "croissant",
    admins: ["olga"],
    statuses: SUPPORT_STATUSES,
  });
  const team = ["olga", "denis", "ksenia", "member", "stepan", "lidia"];
  // From the oldest to the newest, as they would have come in; every pair of place and problem once.
  for (let index = 299; index >= 0; index -= 1) {
    // The remainder picks the problem and the quotient the bakery: with ten problems, index 47
    // would be problem 7 of bakery 4. Indexes beyond the last bakery are skipped.
    const problem = PROBLEMS[index % PROBLEMS.length];
    const bakery = BAKERIES[Math.floor(index / PROBLEMS.length)];
    if (!problem || !bakery) continue;
    const asks = random.pick(team);
    // The one who asked is left out, so two different people talk.
    const answers = random.pick(team.filter((key) => key !== asks));
    // The 30 newest are spread over the open statuses, the next 90 are new in three cases of five,
    // and the 180 oldest are solved.
    const status =
      index < 30 ? random.between(0, 2) : index < 120 ? random.pick([0, 0, 0, 1, 2] as const) : 3;
    // The replies must fit the status: none for a new question, the whole talk for a solved one,
    // the first reply for those in between.
    const replies = status === 0 ? [] : status === 3 ? problem.replies : problem.replies.slice(0, 1);
    const lines = [
      `${asks}: Пишет «${bakery}»: ${problem.asks}`,
      ...replies.map((text, reply) => `${reply % 2 ? asks : answers}: ${text}`),
    ];
    const talk: Talk = { title: `«${bakery}»: ${problem.title}`, status: status as Talk["status"], lines };
    // The newest ended 11 minutes ago and the oldest 299 * 47 + 11 = 14,064 minutes ago, nearly
    // ten days. These threads get no entry in `world.keys`.
    const thread = talkThread(seeding, stream, talk, `support-${index + 1}`, (index * 47 + 11) * MINUTE);
    if (index % 3) thread.responsibleId = seeding.person(answers);
    // Capped by the talk's length, so the opening message stays read: index 1 asks for 2 unread,
    // but a new question has one line and gets 1.
    if (index < 15) leaveUnread(seeding, thread, Math.min(1 + (index % 2), lines.length));
  }
  return stream;
}

export function seedStreams(seeding: Seeding): void {
  const { now, world } = seeding;
  seedDev(seeding.of("dev"));
  seedSupport(seeding.of("support"));
  const owner = seeding.person("owner");
  for (const [plan, talks, rest] of SMALL_STREAMS) {
    // Ids still come from the world's seed, so they don't depend on which seeding makes them;
    // chance does.
    const own = seeding.of(plan.key);
    const stream = makeStream(own, plan, rest);
    talks.forEach((talk, index) => {
      const thread = talkThread(own, stream, talk, `${plan.key}-${index + 1}`, (index * 31 + 5) * HOUR, true);
      if (plan.key === "sales" && index === 0) leaveUnread(own, thread, 1);
      if (plan.key === "muted" && index === 1) leaveUnread(own, thread, 2);
    });
  }
  // Finds the stream again by the id its key gives, and throws if the key has been renamed in the
  // list. The marks below are the owner's own state, not the stream's.
  const state = (key: string) => {
    const stream = world.streams.get(seeding.placeId(`stream ${key}`));
    if (!stream) throw new Error(`No stream ${key}`);
    return streamState(stream, owner);
  };
  state("archived").archivedAt = now - 60 * DAY;
  state("muted").mutedUntil = now + 365 * DAY;
  state("marked").markedUnread = true;
}
