import { Refusal, type Route, route } from "../server/route.ts";
import { idOf } from "./input.ts";

export const digitalUserRoutes: Route[] = [
  route("GET", "/digital-users/:bot", ({ world, params }) => {
    const bot = world.bots.get(idOf(params.bot) ?? "");
    if (!bot) throw new Refusal(404, "DIGITAL_USER_NOT_FOUND");
    // Apps are installed by the owner of the workspace.
    const ownerId = [...world.roles].find(([, role]) => role === "OWNER")?.[0];
    const owner = world.people.get(ownerId ?? "");
    return {
      id: bot.id,
      name: bot.name,
      user_id: owner?.id ?? null,
      app: bot.appId && {
        ...{ id: bot.appId, name: bot.name, avatar_url: bot.avatarUrl },
        owner: owner ? { id: owner.id, name: owner.name, avatar_url: owner.avatarUrl } : null,
      },
      capabilities: bot.capabilities.map((type) => ({ type })),
      created_date: bot.createdAt,
    };
  }),
];
