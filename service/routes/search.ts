import { searchAll } from "../data/search.ts";
import { type Call, type Route, route } from "../server/route.ts";
import { idOf, numberIn } from "./input.ts";
import { threadOf } from "./pathTargets.ts";

const USUAL = [
  "threads",
  "comments",
  "chats",
  "chat_messages",
  "users",
  "attachments",
  "streams",
  "installations",
];

function search(call: Call): unknown {
  const { world, userId, query } = call;
  const threadId = idOf(query.get("thread_id"));
  const thread = threadId ? threadOf({ ...call, params: { thread: threadId } }) : null;
  const types = query.get("types")?.split(",") ?? USUAL;
  const limit = Math.max(numberIn(query, "limit", 10, 100), 1);
  const skipOf = (type: string) => numberIn(query, `${type}_offset`, 0, Number.MAX_SAFE_INTEGER);
  return searchAll(world, userId, query.get("q") ?? "", types, thread, limit, skipOf);
}

export const searchRoutes: Route[] = [route("GET", "/search", search)];
