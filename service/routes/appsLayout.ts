import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { recordsOf } from "./input.ts";

const layoutOf = ({ world, userId }: Call) => world.apps.layouts.get(userId) ?? { layout: null, version: 0 };

/** Two devices that change it at once are told apart by the version that each of them has seen. */
function arrange(call: Call): unknown {
  const { world, userId, body } = call;
  const known = layoutOf(call);
  const layout = recordsOf(body.layout);
  if (!layout) throw new Refusal(400, "INVALID_LAYOUT", { data: { reason: "layout" } });
  if (body.base_version !== known.version) {
    throw new Refusal(409, "APPS_LAYOUT_VERSION_CONFLICT", { data: known });
  }
  const next = { layout, version: known.version + 1 };
  world.apps.layouts.set(userId, next);
  world.publisher.tell(userId, "apps:user", "apps_layout_updated", next);
  return next;
}

export const appsLayoutRoutes: Route[] = [
  route("GET", "/apps/layout", layoutOf),
  route("PUT", "/apps/layout", arrange),
];
