/*
 * Plays the outside party of a bridged dialog: writes, types, thinks, reads, rings, or makes the
 * next delivery fail. Each request finds one dialog and runs one deed on it. Typing and ringing
 * start at once and are ended later by a timer on the world, after the request has been answered.
 */
import {
  endThinking,
  peerAuthor,
  peerReads,
  peerTypes,
  setOutsideCall,
  think,
} from "../data/changes/bridges.ts";
import { postMessage } from "../data/changes/sendMessage.ts";
import { idOf } from "../server/patterns.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { needText, readChoice, readText } from "./input.ts";

const TYPES_MS = 6000;
const RINGS_MS = 30_000;
const DEEDS = ["message", "typing", "thinking", "read", "fail_delivery", "ring"] as const;

/** What people and apps outside do in a dialog. */
function happenOutside({ world, params, body }: Call): unknown {
  const bridge = world.bridges.get(idOf(world, params.bridge ?? ""));
  const id = idOf(world, params.dialog ?? "");
  // The dialog may be named by its key in the bridge or by the id of its thread; the key is tried
  // first. An unknown bridge gives an empty list and so ends in the same 404.
  const dialog =
    bridge?.dialogs.get(id) ?? [...(bridge?.dialogs.values() ?? [])].find(({ thread }) => thread.id === id);
  if (!dialog) throw new Refusal(404, "BRIDGE_THREAD_NOT_FOUND");
  switch (readChoice(body, "do", DEEDS)) {
    case "message": {
      const format = readChoice(body, "format", ["TEXT", "HTML", "MARKDOWN"]);
      endThinking(world, dialog, null);
      const message = postMessage(world, peerAuthor(dialog), dialog.thread, {
        text: needText(body, "text"),
        outside: {
          ...(format && format !== "TEXT" ? { format } : {}),
          ...(Array.isArray(body.buttons) ? { customData: { buttons: body.buttons } } : {}),
        },
      });
      return { id: message.id };
    }
    case "typing":
      peerTypes(world, dialog, true);
      world.later(TYPES_MS, () => peerTypes(world, dialog, false));
      break;
    case "thinking": {
      const text = readText(body, "text");
      // An empty or missing text ends the thinking instead of starting it.
      if (text) think(world, dialog, text);
      else endThinking(world, dialog, null);
      break;
    }
    case "read":
      peerReads(world, dialog);
      break;
    case "fail_delivery":
      dialog.failsNext = true;
      break;
    case "ring":
      setOutsideCall(world, dialog, "ringing");
      // The state is checked again after 30 seconds, because the call may have been taken or ended
      // by then. Without the check the timer would clear a call that is no longer ringing.
      world.later(RINGS_MS, () => dialog.call === "ringing" && setOutsideCall(world, dialog, null));
      break;
    default:
      throw new Refusal(400, "INVALID_CONTROL", { message: `"do" must be one of ${DEEDS.join(", ")}` });
  }
  return undefined;
}

export const bridgeSituations: Route[] = [route("POST", "/bridges/:bridge/:dialog", happenOutside)];
