/*
 * Moves apps and their transfer offers into states that would otherwise need a builder or the
 * passing of time. One control takes an id that is either a catalog entry, whose price it sets, or
 * an installation, on which it runs the deed named in `do`. The other starts, finishes or expires
 * a transfer offer. Both change the world directly or through the data layer's change functions,
 * and answer with nothing.
 */
import type { Installation, TransferOffer } from "../data/apps.ts";
import { tellAppChanged } from "../data/changes/appEvents.ts";
import { failToWake, getReady, setRebuild, stopApp } from "../data/changes/apps.ts";
import { closeOffer, finishTransfer, startTransfer } from "../data/changes/appTransfers.ts";
import { idOf } from "../server/patterns.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { needText, readChoice, readNumber, readText } from "./input.ts";

const DEEDS = [
  "stop",
  "sleep",
  "wake_fail",
  "wake_done",
  "rebuild",
  "unhealthy",
  "healthy",
  "keep_bots",
] as const;

/** What happens to apps without their owner. */
function happen(call: Call): unknown {
  const { world, params, body } = call;
  const id = idOf(world, params.app ?? "");
  const offered = world.apps.catalog.get(id);
  // The catalog is asked first: for an id found there only the price can change, and `do` isn't
  // read. A price of 0 is kept, because `??` falls back only on a missing one.
  if (offered) {
    offered.price = readNumber(body, "price") ?? offered.price;
    return undefined;
  }
  const installation = world.apps.installations.get(id);
  if (!installation) throw new Refusal(404, "INSTALLATION_NOT_FOUND");
  const setHealth = (state: "HEALTHY" | "UNHEALTHY") => {
    installation.health = { state, since: world.clock.now() };
    tellAppChanged(world, installation);
  };
  // Keyed by `DEEDS`, so a deed added to that list doesn't compile until it has a handler here.
  // Fields such as `state` are read inside the handlers and are therefore required only by the
  // deed that uses them.
  const run: Record<(typeof DEEDS)[number], (app: Installation) => void> = {
    stop: (app) => stopApp(world, app, readText(body, "stop_reason")),
    sleep: (app) => {
      app.state = { is: "asleep" };
    },
    wake_fail: (app) => failToWake(world, app),
    wake_done: (app) => getReady(world, app),
    rebuild: (app) => setRebuild(world, app, needText(body, "state"), readText(body, "failure_code")),
    unhealthy: () => setHealth("UNHEALTHY"),
    healthy: () => setHealth("HEALTHY"),
    keep_bots: (app) => {
      app.keepsBots = true;
    },
  };
  const deed = readChoice(body, "do", DEEDS);
  // Reached when `do` is missing; `readChoice` has already refused an unknown word.
  if (!deed)
    throw new Refusal(400, "INVALID_CONTROL", { message: `"do" must be one of ${DEEDS.join(", ")}` });
  run[deed](installation);
  return undefined;
}

function moveOffer({ world, params, body }: Call): unknown {
  const offer = world.apps.offers.get(idOf(world, params.offer ?? ""));
  if (!offer) throw new Refusal(404, "TRANSFER_OFFER_NOT_FOUND");
  const run: Record<string, (offer: TransferOffer) => void> = {
    start: (offer) => startTransfer(world, offer),
    finish: (offer) => {
      // A left-out `result` counts as success. The failure code matters only for "FAILED", since
      // success is passed on as null.
      const hasFailed = readChoice(body, "result", ["SUCCEEDED", "FAILED"]) === "FAILED";
      const failure = readText(body, "failure_code") ?? "BUILDER_IMPORT_FAILED";
      finishTransfer(world, offer, hasFailed ? failure : null);
    },
    expire: (offer) => closeOffer(world, offer, "EXPIRED"),
  };
  // Without `do` the offer starts. The choices are the keys of `run`, so a new handler is accepted
  // as soon as it is added.
  run[readChoice(body, "do", Object.keys(run)) ?? "start"]?.(offer);
  return undefined;
}

export const appSituations: Route[] = [
  route("POST", "/apps/:app", happen),
  route("POST", "/offers/:offer", moveOffer),
];
