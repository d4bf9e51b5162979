/*
 * Creates the records that a new account starts with. addPerson enters the person in the world,
 * and openSystemChat separately makes his system chat, with the welcome as its first message;
 * neither calls the other.
 */
import { newId, newPlaceId } from "./ids.ts";
import { newMessage, newThread } from "./newThread.ts";
import type { Json, Thread } from "./records.ts";
import type { Person, World } from "./world.ts";

/** Somebody with an account and nothing else: no workspace, no picture, never seen here. */
export function addPerson(world: World, phone: string, name: string, id = newId()): Person {
  const person: Person = {
    id,
    key: id,
    phone,
    name,
    avatarUrl: null,
    isOnline: false,
    lastSeenAt: null,
    suspended: null,
    username: null,
    lastSeenVisibility: "EVERYONE",
    language: "RUS",
    currency: "RUB",
    callTranscription: null,
    lowBalanceThreshold: null,
    nameRequired: false,
  };
  // An id that is already taken replaces the person stored under it.
  world.people.set(id, person);
  return person;
}

/**
 * All welcome messages hold this same object as their extras, so changing it through one message
 * would change it in every chat.
 */
export const WELCOME: Json = {
  system: {
    category: "PRODUCT",
    severity: "INFO",
    title: "Добро пожаловать",
    actions: [],
    dedup_key: "welcome",
    data: {},
  },
};
export const WELCOME_TEXT = "Здесь появляются новости сервиса и важные сообщения о вашей учётной записи.";

/** Everybody has a chat in which the service writes to him. */
export function openSystemChat(world: World, userId: string): Thread {
  const createdAt = world.clock.now();
  const chat = newThread({
    id: newPlaceId(world),
    type: "SYSTEM_CHAT",
    createdAt,
    createdBy: userId,
    userIds: [userId],
  });
  const welcome = { type: "system_notification", text: WELCOME_TEXT, extras: WELCOME };
  // The log gives the message its sequence, 1 in a new chat. The chat enters the world only
  // afterwards, so it is never found there empty.
  chat.log.add(newMessage({ id: newId(), author: null, createdAt, ...welcome }));
  world.threads.set(chat.id, chat);
  return chat;
}
