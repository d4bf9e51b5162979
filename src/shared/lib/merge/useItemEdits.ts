import { useRef, useState } from "react";
import { mergeFields } from "./mergeList";
import { mergeText } from "./mergeText";

interface Described {
  description: string;
}

type Merge<Values> = (before: Values, mine: Values, newest: Values) => Values;

export type ItemEdits<Values extends Described> = ReturnType<typeof useItemEdits<Values>>;

const asText = (value: unknown) => (Array.isArray(value) ? [...value].sort().join() : String(value).trim());

const isSame = (text: string, other: string) => text.trim() === other.trim();

/** What is being changed of something saved: the rest follows what others save. */
export function useItemEdits<Values extends Described>(saved: Values, merge: Merge<Values> = mergeFields) {
  const [form, setForm] = useState({ saved, before: saved, values: saved });
  /** The description that went out last. The service may have it although no answer came. */
  const sent = useRef<{ before: string; mine: string; joined: string }>(null);
  const isNews = JSON.stringify(saved) !== JSON.stringify(form.saved);
  const { before, values } = isNews ? follow(form.before, form.values, saved, merge) : form;
  if (isNews) setForm({ saved, before, values });
  const names = Object.keys(values) as (keyof Values)[];
  return {
    values,
    // People that were chosen in another order are the same people.
    isChanged: names.some((name) => asText(values[name]) !== asText(saved[name])),
    change: (patch: Partial<Values>) => setForm((now) => ({ ...now, values: { ...now.values, ...patch } })),
    discard: () => setForm({ saved, before: saved, values: saved }),

    /** What is to be saved, on top of what the service has by now. */
    join(newest: Values): Values {
      const { current: last } = sent;
      const hasArrived = last?.before === before.description && isSame(last.joined, newest.description);
      const old = hasArrived ? last.mine : before.description;
      const joined = mergeText(old, values.description, newest.description);
      sent.current = { before: before.description, mine: values.description, joined };
      return { ...merge(before, values, newest), description: joined };
    },
    /** Once that is saved (both are of one render): only what was typed since is still a change. */
    settle: (joined: Values) => setForm((now) => ({ ...now, ...follow(values, now.values, joined, merge) })),
  };
}

/** `before`: what the changes were made to. */
function follow<Values extends Described>(
  before: Values,
  mine: Values,
  newest: Values,
  merge: Merge<Values>,
): { before: Values; values: Values } {
  const merged = merge(before, mine, newest);
  // Two people's descriptions are put together when they are saved: nothing moves around somebody who is writing, and
  // the space that he has just typed stays.
  const description = isSame(mine.description, newest.description) ? mine.description : merged.description;
  const isWriting = !isSame(description, newest.description);
  return {
    values: { ...merged, description },
    before: { ...newest, description: isWriting ? before.description : description },
  };
}
