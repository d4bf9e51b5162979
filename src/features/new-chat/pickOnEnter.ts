import type { KeyboardEvent } from "react";

/**
 * For the search field of a form that makes a chat. What stands in it means somebody who is still to be picked, and
 * the key must not make the chat without them.
 */
export function pickOnEnter<Person>(
  event: KeyboardEvent<HTMLInputElement>,
  found: readonly Person[],
  isPicked: (person: Person) => boolean,
  pick: (person: Person) => void,
): void {
  if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
  // A pick empties the field, and the key may still be held.
  if (!event.repeat && !event.currentTarget.value.trim()) return;
  event.preventDefault();
  const person = found.find((one) => !isPicked(one)) ?? found[0];
  if (person && !event.repeat) pick(person);
}
