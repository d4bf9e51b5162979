import { createRef } from "react";
import type { Invitee } from "./AddMembersButton";

/** Of the open list of people to add; there is one at a time. What it stands in would forget them by closing. */
export const tickedPeople = createRef<Invitee[]>();

export const hasTickedPeople = () => Boolean(tickedPeople.current?.length);
