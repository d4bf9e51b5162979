/** Journeys that say nothing about the client in Firefox: the reason, and their names. */
export const LEFT_OUT: Record<string, string[]> = {
  "The driver's fingers touch, but scroll nothing": [
    "at a touch screen a mouse drags the chats, while a finger scrolls them or opens their menu",
  ],
  "No driver of Firefox hands its worker a push, or looks into it": [
    "a message is told once: with the tab in front, hidden, asleep and closed",
    "a push about another workspace leads to its chat there",
  ],
};
