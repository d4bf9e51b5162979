import { userView } from "../data/views/people.ts";
import { Refusal, type Route, route } from "../server/route.ts";
import { idOf } from "./input.ts";

export const peopleRoutes: Route[] = [
  route("GET", "/users/:user", ({ world, params, userId }) => {
    const person = world.people.get(idOf(params.user) ?? "");
    if (!person) throw new Refusal(404, "USER_NOT_FOUND");
    return userView(world, person, userId);
  }),
];
