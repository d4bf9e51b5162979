import { useOpenDocumentsStore } from "@/entities/documents/openDocuments";
import type { StreamSettings } from "@/entities/stream-settings/records";
import { type Chance, pick } from "./chance";
import { correct, type Deed, signsIn } from "./deeds";
import type { Person } from "./person";
import type { Stage } from "./stage";

/** What the two write into one document. */
export function listDocumentDeeds({ people, document, words }: Stage, chance: Chance): Deed[] {
  let count = 0;
  const write = (person: Person): string | null => {
    const word = `№${person.name}${++count}`;
    const isWritten = person.work.write((text) => {
      const gap = chance() < 0.4 ? "\n\n" : " ";
      const at = pick([...text.matchAll(gap === " " ? /\s+|$/g : /\n+|$/g)], chance).index;
      return text ? text.slice(0, at) + gap + word + text.slice(at) : word;
    });
    if (!isWritten) return null;
    words.add(word);
    return word;
  };
  /** What is begun may be saved, and joined with what the other writes. */
  const writeSlowly = (person: Person) => {
    const begun = write(person);
    if (!begun) return;
    const finish = () => {
      const whole = `${begun}_и_всё`;
      if (!person.work.write((text) => text.replace(RegExp(`${begun}(?!\\S)`), whole))) return;
      words.delete(begun);
      words.add(whole);
    };
    setTimeout(finish, chance() * 6000);
  };
  const close = ({ name }: Person) => {
    const { openTabs, closeTab, openDocTab } = useOpenDocumentsStore.getState();
    const tab = openTabs.find(({ teamId }) => teamId === name);
    if (!tab) return;
    closeTab(tab.id);
    setTimeout(() => openDocTab({ ...document, teamId: name }), chance() * 8000);
  };
  return [
    ["write in the document", () => void write(pick(people, chance))],
    ["write in the document together", () => people.forEach(write)],
    ["write slowly in the document", () => writeSlowly(pick(people, chance))],
    ["close the document for a while", () => close(pick(people, chance))],
  ];
}

/** What the two change in the settings of one stream. Each takes out only what he has added himself. */
export function listSettingsDeeds({ people, helpers, entries }: Stage, chance: Chance): Deed[] {
  type Change = (settings: StreamSettings, person: Person) => Partial<StreamSettings>;
  let count = 0;
  const newEntry = ({ name: author }: Person) => {
    const name = `№${author}${++count}`;
    entries.add(name);
    return { id: `new-${name}`, name, position: 0, enabled: true };
  };

  const addStatus: Change = ({ statuses }, person) => ({
    statuses: [...statuses, { ...newEntry(person), color: "#5B8DEF" }],
  });
  const addField: Change = ({ customFields }, person) => {
    const values = [{ ...newEntry(person), default: false }];
    const field = { ...newEntry(person), type: "SELECT", isRequired: false, defaultValue: "", values };
    return { customFields: [...customFields, field] };
  };
  const addOption: Change = ({ customFields }, person) => {
    // Nobody takes out the one that was there from the start.
    const shared = customFields.find(({ name, values }) => values && signsIn(name).length === 0);
    const values = [...(shared?.values ?? []), { ...newEntry(person), default: false }];
    return { customFields: customFields.map((field) => (field === shared ? { ...field, values } : field)) };
  };
  const takeOut: Change = ({ statuses, customFields }, { name: author }) => {
    const all = [...statuses, ...customFields, ...customFields.flatMap(({ values }) => values ?? [])];
    const own = all.filter(({ name }) => name.startsWith(`№${author}`));
    if (own.length === 0) return {};
    const out = pick(own, chance);
    for (const sign of signsIn(JSON.stringify(out))) entries.delete(sign);
    const isKept = (entry: object) => entry !== out;
    return {
      statuses: statuses.filter(isKept),
      customFields: customFields
        .filter(isKept)
        .map((field) => (field.values ? { ...field, values: field.values.filter(isKept) } : field)),
    };
  };
  const appoint: Change = ({ administrators, users }, person) => {
    const helper = { id: pick(helpers.get(person) ?? [], chance), name: "" };
    const isOther = ({ id }: { id: string }) => id !== helper.id;
    if (!administrators.every(isOther)) {
      entries.delete(helper.id);
      return { administrators: administrators.filter(isOther), users: [...users, helper] };
    }
    entries.add(helper.id);
    return { administrators: [...administrators, helper], users: users.filter(isOther) };
  };
  const rename: Change = ({ statuses }) => {
    const renamed = pick(statuses, chance);
    const name = correct(renamed.name, chance);
    return {
      name: `Буря ${chance()}`,
      statuses: statuses.map((status) => (status === renamed ? { ...status, name } : status)),
    };
  };

  const changes: [name: string, change: Change][] = [
    ["add a status", addStatus],
    ["add a field", addField],
    ["add an option", addOption],
    ["take an entry out", takeOut],
    ["appoint or dismiss", appoint],
    ["rename", rename],
  ];
  return changes.map(([name, change]) => [
    name,
    () => {
      const person = pick(people, chance);
      const { work } = person;
      if (work.settings) work.change(change(work.settings, person));
      if (chance() < 0.5) void work.save();
    },
  ]);
}
