/** Journeys that say nothing about the client in Firefox: the reason, and their names. */
export const LEFT_OUT: Record<string, string[]> = {
  "The driver's fingers touch, but scroll nothing": [
    "at a touch screen a mouse drags the chats, while a finger scrolls them or opens their menu",
  ],
};
