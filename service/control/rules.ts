/*
 * Lists, adds, removes and releases the rules kept by the service. A new rule must have a `path`;
 * its other fields are handed on as sent. Deleting without an id calls `remove` with no argument,
 * deleting with one passes that id.
 */
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import type { Rule } from "../server/rules.ts";
import type { Service } from "../server/service.ts";
import { needText } from "./input.ts";

export function ruleControls({ rules }: Service): Route[] {
  function release({ params }: Call) {
    if (!rules.release(params.rule ?? "")) throw new Refusal(404, "RULE_NOT_FOUND");
  }

  return [
    route("GET", "/rules", () => rules.list()),
    route("POST", "/rules", ({ body }) => ({
      id: rules.add({ ...(body as Partial<Rule>), path: needText(body, "path") }),
    })),
    route("DELETE", "/rules", () => rules.remove()),
    route("DELETE", "/rules/:rule", ({ params }) => rules.remove(params.rule)),
    route("POST", "/rules/:rule/release", release),
  ];
}
