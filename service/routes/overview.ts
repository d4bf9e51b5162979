import { overviewView } from "../data/views/overview.ts";
import { Answer, Refusal, type Route, route } from "../server/route.ts";

export const overviewRoutes: Route[] = [
  route("GET", "/", ({ world, userId }) => overviewView(world, userId), { feature: "overview" }),
  route(
    "GET",
    "/avatars/:file",
    ({ world, params }) => {
      const picture = world.avatars.get(params.file?.replace(/\.\w+$/, "") ?? "");
      if (!picture) throw new Refusal(404, "AVATAR_NOT_FOUND");
      const headers = { "content-type": picture.contentType, "cache-control": "public, max-age=86400" };
      return new Answer(picture.bytes(), { raw: true, headers });
    },
    { open: true },
  ),
];
