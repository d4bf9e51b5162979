import type { FilterOptions } from "@/entities/stream-filters/options";
import type { Choice } from "@/features/choose-people/choices";

/** All of them, or those with the ids, in that order. */
export function toPeopleChoices(users: FilterOptions["users"], ids?: readonly string[]): Choice[] {
  const listed = ids ? ids.flatMap((id) => users.find((user) => user.id === id) ?? []) : users;
  return listed.map(({ id, name, avatarUrl = null }) => ({ kind: "user", id, name, avatarUrl }));
}
