/*
 * Seeds the contact cards of the workspace and the phone books of two people. The books mix people
 * who already have accounts with bare names, the first three of which are given accounts on the
 * way. People and the shared thread have to be seeded earlier, since both are looked up by key.
 */
import { addPerson } from "../newPerson.ts";
import type { PhoneBookEntry } from "../records.ts";
import type { Seeding } from "./seeding.ts";

const CONTACTS: [name: string, email: string, note: string][] = [
  ["Марфа", "marfa@example.com", "Хозяйка «У Марфы», звонить после обеда"],
  ["Захарий", "zakhary@example.com", "Мукомол"],
  ["Прохор", "prokhor@example.com", "Печник, чинит всё"],
  ["Аглая", "aglaya@example.com", "Торговый центр, аренда"],
  ["Клим", "klim@example.com", "Типография"],
  ["Ульяна", "ulyana@example.com", "Фермерский рынок"],
  ["Савелий", "savely@example.com", "Водитель грузовика"],
  ["Евдокия", "evdokia@example.com", "Цветы для витрины"],
];

const OTHERS = [
  "Авдотья",
  "Агата",
  "Арина",
  "Богдан",
  "Валентина",
  "Варя",
  "Гордей",
  "Даша",
  "Демид",
  "Ева",
  "Есения",
  "Злата",
  "Игнат",
  "Инга",
  "Карина",
  "Кузьма",
  "Лада",
  "Макар",
  "Матвей",
  "Мила",
  "Назар",
  "Оксана",
  "Платон",
  "Рита",
  "Соня",
  "Тарас",
  "Устин",
  "Яна",
];

const KNOWN = [
  "admin",
  "member",
  "kira",
  "ilya",
  "sofya",
  "timur",
  "olga",
  "emma",
  "stepan",
  "uz",
  "guest",
  "lidia",
];

export function seedContacts(seeding: Seeding): void {
  const { world } = seeding;
  // Ids start at 1, and the gallery mentions contact 1. Phones count from 200 here, from 100 for
  // known people without a phone and from 300 for the others, so the ranges do not overlap.
  world.contacts = CONTACTS.map(([name, email, note], index) => ({
    id: index + 1,
    name,
    fields: { phone: `+79000000${200 + index}`, email, note },
    threadId: null,
  }));
  const shared = world.threads.get(world.keys.get("shared")?.id ?? "");
  const [marfa] = world.contacts;
  // The link is kept on both sides, thread and contact; without the shared thread neither side is
  // set.
  if (shared && marfa) {
    shared.contactIds = [marfa.id];
    marfa.threadId = shared.id;
  }

  const known = KNOWN.map((key, index): PhoneBookEntry => {
    const userId = seeding.person(key);
    const { name = "", phone } = world.people.get(userId) ?? {};
    return { phone: phone ?? `+79000000${100 + index}`, name, userId, invited: false };
  });
  const others = OTHERS.map((name, index): PhoneBookEntry => {
    const phone = `+79000000${300 + index}`;
    const invited = index < 3;
    const userId = invited ? addPerson(world, phone, name, seeding.id(`invited ${name}`)).id : null;
    return { phone, name, userId, invited };
  });
  // Each book gets its own copies of the entries, so a change in one does not reach the other, and
  // sorting leaves the source lists in order.
  const keepBook = (owner: string, entries: PhoneBookEntry[]) =>
    world.phoneBooks.set(
      seeding.person(owner),
      entries.map((entry) => ({ ...entry })).sort((a, b) => a.name.localeCompare(b.name, "ru")),
    );
  keepBook("owner", [...known, ...others]);
  // In no workspace yet, the newcomer has nobody else to write to.
  keepBook("newcomer", [...known.slice(0, 5), ...others.slice(-3)]);
}
