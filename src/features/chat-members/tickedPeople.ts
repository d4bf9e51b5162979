import { createRef } from "react";
import type { Choice } from "@/features/choose-people/choices";

/** Of the open list of people to add; there is one at a time. What it stands in would forget them by closing. */
export const tickedPeople = createRef<readonly Choice[]>();

export const hasTickedPeople = () => Boolean(tickedPeople.current?.length);
