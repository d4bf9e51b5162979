/*
 * Carries messages between an assistant's frame and the composer around it. Incoming data passes
 * the check of window and origin in the hook, then the parser, which turns it into one of four
 * typed requests or drops it as null; attachments are decoded from base64 under shared limits on
 * the way. Outgoing messages meet in one function that addresses them to the frame's own origin.
 * The incoming and outgoing sides share no state, only the rule for finding that origin.
 */
import { type RefObject, useEffect, useEffectEvent } from "react";
import type { AssistThread } from "@/entities/apps/records";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { appFrameOrigin } from "./useAppFrameMessages";

/**
 * The byte limit counts decoded bytes, summed over the files of one message; text and names are
 * counted in UTF-16 units.
 */
export const ASSISTANT_FRAME_LIMITS = {
  maxFiles: 8,
  maxTotalBytes: 100 * 1024 * 1024,
  maxTextLength: 8000,
  maxFilenameLength: 64,
};

/** What an assistant in a dialog of the composer asks for. */
export type AssistantMessage =
  { kind: "setText" | "appendText"; text: string } | { kind: "attach"; files: File[] } | { kind: "close" };

/**
 * Used only to name files that come without a usable name; a type missing here gets "bin".
 */
const EXTENSIONS: Record<string, string> = {
  "image/png": "png",
  "image/jpeg": "jpg",
  "image/gif": "gif",
  "image/webp": "webp",
  "application/pdf": "pdf",
  "text/plain": "txt",
  "text/csv": "csv",
  "application/json": "json",
  "video/mp4": "mp4",
  "audio/mpeg": "mp3",
};

/** Also signs that turn the reading direction, and so could hide what kind of file it is. */
const UNFIT_IN_NAMES = /[/\\:\p{Cc}\u200e\u200f\u202a-\u202e\u2066-\u2069]+/gu;

const clampAssistantText = (text: string) => text.slice(0, ASSISTANT_FRAME_LIMITS.maxTextLength);

/**
 * Takes both an object and its JSON text. Null means there is nothing to act on, and the hook then
 * doesn't call its listener.
 */
export function parseAssistantMessage(data: unknown): AssistantMessage | null {
  const message = asRecord(typeof data === "string" ? parseJson(data) : data);
  if (message?.source !== "qlo-app") return null;
  // A function, so the text is read only for the two kinds that carry it. Text that is missing
  // becomes an empty string, not a refusal.
  const text = () => clampAssistantText(asText(message.text) ?? "");
  switch (message.type) {
    case "qlo:composer.setText":
      return { kind: "setText", text: text() };
    case "qlo:composer.appendText":
      return { kind: "appendText", text: text() };
    case "qlo:composer.attach": {
      const files = decodeAssistantFiles(message.files);
      // If no entry could be decoded the whole request is dropped, so an "attach" has at least one
      // file.
      return files.length > 0 ? { kind: "attach", files } : null;
    }
    case "qlo:close":
      return { kind: "close" };
    default:
      return null;
  }
}

export function decodeAssistantFiles(value: unknown, limits = ASSISTANT_FRAME_LIMITS): File[] {
  const files: File[] = [];
  let left = limits.maxTotalBytes;
  // The list is cut before its entries are looked at, so unusable ones take up places too: with
  // nine entries and a broken first one, seven files are left at best.
  for (const entry of Array.isArray(value) ? value.slice(0, limits.maxFiles) : []) {
    const item = asRecord(entry);
    const data = asText(item?.data);
    if (!item || data === null) continue;
    // Before it takes the memory.
    if (Math.floor((data.length * 3) / 4) > left) break;
    // The estimate above is never below the real size: "QQ==" counts as 3 bytes and gives 1. So
    // what is left can't become negative. An entry that is too large ends the loop, while a broken
    // or empty one is only passed over.
    const bytes = decodeBase64(data);
    if (!bytes?.length) continue;
    left -= bytes.length;
    const type = asText(item.mime) || "application/octet-stream";
    files.push(new File([bytes], assistantFileName(item.name, type), { type }));
  }
  return files;
}

export function assistantFileName(name: unknown, type: string, now = Date.now()): string {
  // A run of unfit signs becomes one space, so "a/b.png" turns into "a b.png". A name made only of
  // such signs ends up empty and takes the fallback: type "image/png" at 5000 ms gives
  // "file-5.png".
  const clean = (asText(name) ?? "").replace(UNFIT_IN_NAMES, " ").trim();
  const short = clean.slice(0, ASSISTANT_FRAME_LIMITS.maxFilenameLength);
  return short || `file-${Math.floor(now / 1000)}.${EXTENSIONS[type.toLowerCase()] ?? "bin"}`;
}

function decodeBase64(text: string): Uint8Array<ArrayBuffer> | null {
  try {
    // atob gives one sign per byte, with codes from 0 to 255, so each code is the byte itself. It
    // throws on malformed input, which becomes null here and costs only that entry.
    return Uint8Array.from(atob(text.replace(/\s+/g, "")), (sign) => sign.charCodeAt(0));
  } catch {
    return null;
  }
}

/** Hears this one frame only, from its own address. */
export function useAssistantFrameMessages(
  frameRef: RefObject<HTMLIFrameElement | null>,
  onMessage: (message: AssistantMessage) => void,
): void {
  const hear = useEffectEvent(({ source, origin, data }: MessageEvent) => {
    const frame = frameRef.current;
    // Both checks are needed: the window tells this frame from others of the same origin, and the
    // origin tells whether the frame still shows a page from its own address. Where appFrameOrigin
    // gives null nothing matches, so nothing is heard.
    if (!frame || source !== frame.contentWindow || origin !== appFrameOrigin(frame)) return;
    const message = parseAssistantMessage(data);
    if (message) onMessage(message);
  });
  useEffect(() => {
    const listen = (event: MessageEvent) => hear(event);
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, []);
}

/** After every load of the frame. */
export const postAssistantReady = (frame: HTMLIFrameElement) =>
  post(frame, { type: "qlo:ready", platform: "web" });

/** Which conversations the assistant may read now. */
export function postAssistThreads(
  frame: HTMLIFrameElement,
  { main, granted }: { main: AssistThread; granted: readonly AssistThread[] },
): void {
  const wire = ({ bridgeId, streamId, threadId }: AssistThread) => ({
    bridge_id: bridgeId,
    stream_id: streamId,
    thread_id: threadId,
  });
  post(frame, { type: "qlo:assist.threads", main_thread: wire(main), threads: granted.map(wire) });
}

function post(frame: HTMLIFrameElement, message: object): void {
  const origin = appFrameOrigin(frame);
  // With an explicit target origin the browser drops the message if the frame has meanwhile gone
  // to another one.
  if (origin) frame.contentWindow?.postMessage({ source: "qlo-host", v: 1, ...message }, origin);
}
