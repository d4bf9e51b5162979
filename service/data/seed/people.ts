/*
 * Fills a world with its fixed cast: for each entry of PEOPLE it stores the person, a portrait
 * where one is wanted, a workspace role and a lookup key. Ids come from the world's seed and the
 * person's key, so other seeding code can work them out again without a search. Two blocks that
 * involve the owner are added last. The order of PEOPLE matters, since portraits are seeded by how
 * many people are already stored.
 */
import { seededId } from "../ids.ts";
import { memberNumber } from "../memberNumbers.ts";
import type { WorkspaceRole, World } from "../world.ts";
import { drawPortrait } from "./portrait.ts";
import { createRandom } from "./random.ts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/**
 * A number is how many milliseconds ago the person was seen, and anyone can see that time. "now"
 * means online; the other words hide the time and get their real distance from HIDDEN_AWAY.
 */
type Seen = "now" | number | "recently" | "week" | "month" | "long_ago";

interface Known {
  /**
   * Part of what the ids of the person and the portrait are made from, so a changed key changes
   * both.
   */
  key: string;
  name: string;
  seen: Seen;
  /**
   * Only the ending of a number, or "uz"; phoneOf makes the full number from it.
   */
  phone?: string;
  /**
   * Stored with a fixed ending, as in "anna_karavay"; null is stored when absent.
   */
  username?: string;
  /** Null: not a member of the workspace; USER when absent. */
  role?: WorkspaceRole | null;
  /**
   * Counts only together with hasPicture, because no portrait is drawn without it.
   */
  hasLongHair?: boolean;
  hasPicture?: boolean;
}

/** Whoever hides the time is shown by a bucket; this is how long he has really been away. */
const HIDDEN_AWAY = { recently: 5 * HOUR, week: 5 * DAY, month: 20 * DAY, long_ago: 90 * DAY };

const woman = { hasLongHair: true };
const pictured = { hasPicture: true };

/**
 * Add new people at the end: one put in the middle shifts the portrait seed of everyone after it
 * and so changes their faces.
 */
const PEOPLE: Known[] = [
  {
    key: "owner",
    name: "Анна",
    seen: MINUTE,
    phone: "01",
    role: "OWNER",
    username: "anna",
    ...woman,
    ...pictured,
  },
  {
    key: "admin",
    name: "Борис",
    seen: 3 * MINUTE,
    phone: "02",
    role: "ADMIN",
    username: "boris",
    ...pictured,
  },
  { key: "member", name: "Вера", seen: HOUR, phone: "03", username: "vera", ...woman, ...pictured },
  { key: "guest", name: "Глеб", seen: 2 * HOUR, phone: "04", role: null },
  { key: "newcomer", name: "", seen: DAY, phone: "05", role: null },
  { key: "suspended", name: "Егор", seen: 9 * DAY, phone: "06" },
  { key: "uz", name: "Дилноза", seen: 4 * HOUR, phone: "uz", username: "dilnoza", ...woman, ...pictured },
  { key: "kira", name: "Кира", seen: "now", username: "kira", ...woman, ...pictured },
  { key: "blocked", name: "Виталий", seen: 2 * DAY },
  { key: "blocker", name: "Жанна", seen: 3 * HOUR, ...woman },
  { key: "ilya", name: "Илья", seen: "now", username: "ilya", ...pictured },
  { key: "sofya", name: "Софья", seen: "now", username: "sofya", ...woman, ...pictured },
  { key: "mikhail", name: "Михаил", seen: MINUTE, username: "misha", ...pictured },
  { key: "olga", name: "Ольга", seen: HOUR, ...woman, ...pictured },
  { key: "timur", name: "Тимур", seen: 25 * MINUTE, username: "timur", ...pictured },
  { key: "nina", name: "Нина", seen: DAY, ...woman },
  { key: "pavel", name: "Павел", seen: 2 * DAY, username: "pavel" },
  { key: "lev", name: "Лев", seen: 4 * DAY, ...pictured },
  { key: "yulia", name: "Юлия", seen: "recently", ...woman, ...pictured },
  { key: "roman", name: "Роман", seen: "week" },
  { key: "tamara", name: "Тамара", seen: "month", ...woman },
  { key: "fyodor", name: "Фёдор", seen: "long_ago" },
  { key: "alina", name: "Алина", seen: 12 * MINUTE, ...woman, ...pictured },
  { key: "artyom", name: "Артём", seen: 40 * MINUTE, ...pictured },
  { key: "ksenia", name: "Ксения", seen: 5 * HOUR, ...woman },
  { key: "denis", name: "Денис", seen: 7 * HOUR },
  { key: "lidia", name: "Лидия", seen: 3 * DAY, ...woman },
  { key: "stepan", name: "Степан", seen: 30 * HOUR, ...pictured },
  { key: "zakhar", name: "Захар", seen: 6 * DAY },
  { key: "emma", name: "Эмма", seen: 8 * HOUR, ...woman, ...pictured },
  { key: "yakov", name: "Яков", seen: 11 * DAY },
  { key: "longname", name: "Александра-Вероника Константинопольская-Заречная", seen: 6 * HOUR, ...woman },
];

export const personId = (world: World, key: string) => seededId(world.seed, `person ${key}`);

export function seedPeople(world: World): void {
  const now = world.clock.now();
  for (const known of PEOPLE) {
    const id = personId(world, known.key);
    let avatarUrl: string | null = null;
    if (known.hasPicture) {
      // The size is read before this person is stored. If the map starts empty, a world with seed
      // 3 draws the first person from 300 and the second from 301; those without a picture count
      // too.
      const portrait = drawPortrait(
        createRandom(world.seed * 100 + world.people.size),
        known.hasLongHair ?? false,
      );
      const pictureId = seededId(world.seed, `portrait ${known.key}`);
      // The picture is kept under its own id, and the address given to the person has to name that
      // same id.
      world.avatars.set(pictureId, portrait);
      avatarUrl = `/client-api/avatars/${pictureId}.svg`;
    }
    const { seen } = known;
    // "recently" gives five hours here, and the record below then sets the visibility to NOBODY.
    // Three minutes as a number stays visible, but doesn't count as online: that takes "now".
    const away = seen === "now" ? 0 : typeof seen === "number" ? seen : HIDDEN_AWAY[seen];
    world.people.set(id, {
      id,
      key: known.key,
      phone: phoneOf(known.phone),
      name: known.name,
      avatarUrl,
      isOnline: seen === "now",
      lastSeenAt: now - away,
      suspended:
        known.key === "suspended" ? { reason: "Рассылка рекламы незнакомым людям", at: now - 8 * DAY } : null,
      username: known.username ? `${known.username}_karavay` : null,
      lastSeenVisibility: typeof seen === "string" && seen !== "now" ? "NOBODY" : "EVERYONE",
      language: known.key === "uz" ? "UZB" : "RUS",
      currency: known.key === "uz" ? "UZS" : "RUB",
      callTranscription: null,
      lowBalanceThreshold: null,
      nameRequired: known.key === "newcomer",
    });
    memberNumber(world, id);
    // Null and absent differ: null leaves the person without any entry in roles, while an absent
    // role becomes USER. The suspended person has no role given and so stays a USER.
    if (known.role !== null) world.roles.set(id, known.role ?? "USER");
    // Lets later seeding find the person by key instead of by id.
    world.keys.set(known.key, { type: "user", id, path: `/users/${id}` });
  }
  // The ids are worked out again from the keys, so these three have to be spelled as in PEOPLE.
  const [owner, blocked, blocker] = ["owner", "blocked", "blocker"].map((key) => personId(world, key));
  if (!owner || !blocked || !blocker) return;
  // The outer key is the one who blocks, the inner map holds whom and since when. The owner is on
  // both sides: he blocks one person and is blocked by another.
  world.blocks.set(owner, new Map([[blocked, now - 40 * DAY]]));
  world.blocks.set(blocker, new Map([[owner, now - 12 * DAY]]));
}

/**
 * Two digits complete the prefix to eleven, so "01" ends in 0001; a longer ending would make the
 * number too long. Absent or empty gives null.
 */
function phoneOf(number: string | undefined): string | null {
  if (!number) return null;
  return number === "uz" ? "+998900000001" : `+790000000${number}`;
}
