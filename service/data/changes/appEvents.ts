import { type Installation, peopleOfApp } from "../apps.ts";
import { newId } from "../ids.ts";
import type { Json } from "../records.ts";
import { allWorlds } from "../spaces.ts";
import { installationView } from "../views/apps.ts";
import type { World } from "../world.ts";
import { postMessage } from "./sendMessage.ts";

/** To everybody who has the app, or to those named. */
export function tellApp(
  { publisher }: World,
  installation: Installation,
  event: string,
  payload: Json = {},
  people = peopleOfApp(installation),
): void {
  for (const id of new Set(people)) {
    publisher.tell(id, "apps:user", event, { app_id: installation.id, ...payload });
  }
}

/** Everybody is told the same: what is true of its owner. */
export function tellAppChanged(world: World, installation: Installation): void {
  const payload = { installation: installationView(world, installation, installation.ownerId) };
  tellApp(world, installation, "app_updated", payload);
}

/** A note about apps in the person's system chat. */
export function notifyOfApps(
  world: World,
  userId: string,
  severity: string,
  title: string,
  text: string,
  data: Json,
): void {
  for (const place of allWorlds(world)) {
    const chats = [...place.threads.values()].filter(({ type }) => type === "SYSTEM_CHAT");
    const chat = chats.find(({ userIds }) => userIds.includes(userId));
    if (!chat) continue;
    const system = { category: "APPLICATION", severity, title, actions: [], dedup_key: newId(), data };
    postMessage(place, null, chat, { type: "system_notification", text, extras: { system } });
    return;
  }
}
