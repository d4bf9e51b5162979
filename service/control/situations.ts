import { setScript } from "../data/script/setScript.ts";
import { type Route, route } from "../server/route.ts";
import { readNumber } from "./input.ts";

/** What the scripted people do when a test says so. */
export const situations: Route[] = [
  route("PUT", "/script", ({ body, world }) =>
    setScript(world, {
      answers: typeof body.answers === "boolean" ? body.answers : undefined,
      background: typeof body.background === "boolean" ? body.background : undefined,
      speed: readNumber(body, "speed"),
    }),
  ),
];
