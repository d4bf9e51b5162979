import { appRole, type Installation } from "../data/apps.ts";
import { tellApp } from "../data/changes/appEvents.ts";
import { removeBot } from "../data/changes/apps.ts";
import type { Bot, Json } from "../data/records.ts";
import { accessDenied, seesThread } from "../data/rights.ts";
import { findThread } from "../data/spaces.ts";
import { botView } from "../data/views/apps.ts";
import { personView } from "../data/views/people.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { idOf, nameOf } from "./input.ts";

const LONGEST_NAME = 100;

function botOf({ world, params }: Call): Bot {
  const bot = world.bots.get(idOf(params.bot) ?? "");
  if (!bot) throw new Refusal(404, "NOT_FOUND");
  return bot;
}

function show({ world }: Call, bot: Bot): Json {
  const app = world.apps.installations.get(bot.appId ?? "");
  return {
    ...botView(bot),
    user_id: app?.ownerId ?? null,
    app: app
      ? {
          id: app.id,
          app_global_id: app.catalogId,
          name: app.name,
          avatar_url: app.avatarUrl,
          owner: personView(world, app.ownerId),
        }
      : null,
  };
}

/** Those who manage the app manage its bots. */
function managedBot(call: Call): { bot: Bot; app: Installation } {
  const bot = botOf(call);
  const app = call.world.apps.installations.get(bot.appId ?? "");
  const role = app && appRole(app, call.userId);
  if (!app || (role !== "OWNER" && role !== "ADMIN")) throw accessDenied();
  return { bot, app };
}

function rename(call: Call): unknown {
  const { app, bot } = managedBot(call);
  const name = nameOf(call);
  if (name.length > LONGEST_NAME) throw new Refusal(400, "NAME_TOO_LONG");
  bot.name = name;
  tellApp(call.world, app, "app_digital_user_updated", { digital_user: botView(bot) });
  return show(call, bot);
}

function remove(call: Call): unknown {
  const { app, bot } = managedBot(call);
  removeBot(call.world, bot.id);
  tellApp(call.world, app, "app_digital_user_removed", { digital_user_id: bot.id });
  return NO_CONTENT;
}

// --- what assistants may read while somebody writes with them ---

function assistantOf({ world, body }: Call): Bot {
  const bot = world.bots.get(idOf(body.digital_user_id) ?? "");
  if (!bot?.capabilities.includes("composer_assistant")) throw new Refusal(404, "ASSISTANT_NOT_FOUND");
  return bot;
}

function grant(call: Call): unknown {
  const { world, userId, body } = call;
  assistantOf(call);
  const asked = (body.thread ?? {}) as Json;
  const id = idOf(asked.thread_id) ?? "";
  const bridge = world.bridges.get(idOf(asked.bridge_id) ?? "");
  const thread = bridge ? bridge.dialogs.get(id)?.thread : findThread(world, id);
  const isSeen = thread && seesThread(world, thread, userId);
  return isSeen
    ? { granted: [{ thread: asked }], denied: [] }
    : { granted: [], denied: [{ thread: asked, reason: thread ? "no_access" : "thread_not_found" }] };
}

/** A dialog of a bridge stands there as well, under its id outside. */
const readable = { textIds: ["thread_id", "stream_id"] };

export const digitalUserRoutes: Route[] = [
  route("GET", "/digital-users/:bot", (call) => show(call, botOf(call))),
  route("PATCH", "/digital-users/:bot", rename),
  route("DELETE", "/digital-users/:bot", remove),
  route("POST", "/assist_grants", grant, readable),
  route(
    "DELETE",
    "/assist_grants",
    (call) => {
      assistantOf(call);
      return NO_CONTENT;
    },
    readable,
  ),
];
