import type { LucideIcon } from "lucide-react";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import { beginnersFirst } from "@/shared/ui/pickers/beginnersFirst";
import { chatPickerRowKey } from "@/shared/ui/pickers/ChatPickerRow";

/** Somebody to choose. */
export interface Choice {
  /** A contact has no account yet: one can write to him, but not take him along with others. */
  kind: "user" | "bot" | "agent" | "contact" | "nobody";
  id: string;
  name: string;
  avatarUrl: string | null;
  /** Of bots. */
  appId?: string;
  note?: string;
  /** What finds the choice beside its name. */
  keywords?: readonly string[];
  hasChat?: boolean;
  /** This person doesn't want to hear from the viewer. */
  isBlocked?: boolean;
}

export interface ChoiceGroup {
  key: string;
  heading: string;
  icon?: LucideIcon;
  note?: string;
  items: readonly Choice[];
}

export interface PeopleListProps {
  text: string;
  onText(text: string): void;
  isLoading: boolean;
  /** Whom the text finds: who makes the groups searches them too. */
  groups: readonly ChoiceGroup[];
  /** Whom the next search doesn't find stays chosen. */
  chosen: readonly Choice[];
  onChosen(chosen: readonly Choice[]): void;
}

export const isChosen = (chosen: readonly Choice[], choice: Choice) =>
  chosen.some((other) => chatPickerRowKey(other) === chatPickerRowKey(choice));

/** In the order in which they were chosen. */
export const toggleChoice = (chosen: readonly Choice[], choice: Choice): readonly Choice[] =>
  isChosen(chosen, choice)
    ? chosen.filter((other) => chatPickerRowKey(other) !== chatPickerRowKey(choice))
    : [...chosen, choice];

/** Whom the text finds, those whom it begins first. */
export function findChoices<Item extends Pick<Choice, "name" | "keywords">>(
  choices: readonly Item[],
  text: string,
): Item[] {
  const query = text.trim();
  const found = choices.filter(({ name, keywords = [] }) =>
    [name, ...keywords].some((word) => matchesSearchText(word, query)),
  );
  return beginnersFirst(found, query, ({ name }) => name);
}
