import type { KeyboardEvent } from "react";

/**
 * For the search field of a form that makes a chat. What stands in it means somebody who is still to be picked, and
 * the key must not make the chat without them.
 */
export function pickOnEnter<Person>(
  event: KeyboardEvent<HTMLInputElement>,
  found: readonly Person[],
  pick: (person: Person) => void,
): void {
  if (event.key !== "Enter" || event.nativeEvent.isComposing || !event.currentTarget.value.trim()) return;
  event.preventDefault();
  const [only] = found;
  if (only && found.length === 1) pick(only);
}
