import { flushSync } from "react-dom";
import { registerResetStep } from "../session/resetSteps";
import { takesText } from "./isTypingTarget";
import { findThreadComposer, focusToWrite } from "./threadComposer";

/** Here letters choose an entry, or a question is to be answered first. */
const KEEPS_LETTERS = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

const IN_CONVERSATION = /\/chats\/[^/]+$/;

/** Who got nothing to write in for so long has seen it, and starts anew. */
const TYPED_AHEAD_MS = 10_000;

const ENTER = { key: "Enter", code: "Enter", bubbles: true, cancelable: true };

const NOTHING = { path: "", keys: "", at: 0 };

/** What was typed into a conversation that was chosen, but wasn't on the screen yet. */
let ahead = NOTHING;
registerResetStep(() => {
  ahead = NOTHING;
}, "typed");

const isAhead = () => ahead.path === location.pathname && Date.now() - ahead.at < TYPED_AHEAD_MS;

/**
 * For the capture of `keydown`. What is typed outside of every other field is meant for the conversation of the
 * address, wherever a click has left the focus, and also while the page of the last address is still on the screen.
 */
export function catchStrayTyping(event: KeyboardEvent, shownPath: string): void {
  const target = event.target instanceof Element ? event.target : null;
  if (target?.closest(KEEPS_LETTERS)) return;
  const isShown = shownPath === location.pathname;
  const composer = findThreadComposer();
  if (takesText(target) && (isShown || target !== composer)) return;
  if (isShown && composer) {
    if (!writesText(event) || composer.closest("[inert], [aria-hidden=true]")) return;
    writeTypedAhead(composer);
    // The browser writes a letter into what has the focus after `keydown`.
    focusToWrite(composer, { preventScroll: true });
  } else if (IN_CONVERSATION.test(location.pathname)) {
    typeAhead(event);
  }
}

function typeAhead(event: KeyboardEvent): void {
  const { key } = event;
  const keys = isAhead() ? ahead.keys : "";
  // With nothing before them they press the control that has the focus.
  const isWriting = keys !== "" || takesText(event.target);
  const continues = isWriting && (key === " " || key === "Enter" || key === "Backspace");
  if (!continues && !(writesText(event) && key.length === 1 && !event.ctrlKey && !event.metaKey)) return;
  event.preventDefault();
  event.stopPropagation();
  ahead = {
    path: location.pathname,
    keys: key === "Backspace" ? keys.slice(0, -1) : keys + (key === "Enter" ? "\n" : key),
    at: Date.now(),
  };
}

/** Types it into the field, as if the keys were pressed now. */
export function writeTypedAhead(field: HTMLTextAreaElement): void {
  const { keys } = isAhead() ? ahead : NOTHING;
  ahead = NOTHING;
  if (!keys) return;
  focusToWrite(field, { preventScroll: true });
  for (const part of keys.split(/(\n)/)) {
    // Each finds the field as the one before has left it.
    flushSync(() => {
      if (part === "\n") field.dispatchEvent(new KeyboardEvent("keydown", ENTER));
      else if (part) document.execCommand("insertText", false, part);
    });
  }
}

/** Letters, and a paste. */
function writesText(event: KeyboardEvent): boolean {
  const { key, code, ctrlKey, metaKey, altKey } = event;
  if (event.getModifierState("AltGraph")) return key.length === 1;
  if (ctrlKey || metaKey) return code === "KeyV" && !altKey;
  // A space presses the control that has the focus. Accents and other scripts begin with a key that is no letter yet.
  return !altKey && key !== " " && (key.length === 1 || key === "Dead" || key === "Process");
}
