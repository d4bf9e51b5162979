// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  ASSISTANT_FRAME_LIMITS,
  assistantFileName,
  decodeAssistantFiles,
  parseAssistantMessage,
} from "./assistantMessages";

const say = (type: string, fields = {}) => ({ source: "qlo-app", type, ...fields });
const file = (text: string, fields = {}) => ({ data: btoa(text), ...fields });

// A message may come as an object or as JSON text, and without the right source it is none. Text
// is cut to 8000 characters, or emptied if it isn't a string; an attachment with no readable file
// gives null.
test.each([
  [say("qlo:composer.setText", { text: "a".repeat(9000) }), { kind: "setText", text: "a".repeat(8000) }],
  [say("qlo:composer.appendText", { text: 5 }), { kind: "appendText", text: "" }],
  [JSON.stringify(say("qlo:close")), { kind: "close" }],
  [say("qlo:composer.attach", { files: [{ data: "§" }, null] }), null],
  [{ type: "qlo:close" }, null],
  [say("qlo:other"), null],
  ["{", null],
])("an assistant's message %#", (data, message) => {
  expect(parseAssistantMessage(data)).toEqual(message);
});

test("an assistant attaches as much as fits, and the rest is left out", async () => {
  const many = decodeAssistantFiles(Array.from({ length: 10 }, (_, at) => file(`${at}`)));
  expect(await Promise.all(many.map((file) => file.text()))).toEqual([..."01234567"]);
  // The first file takes 5 of the 8 bytes and the second would make 10. The third would still fit,
  // but nothing is taken after the first that doesn't.
  const limits = { ...ASSISTANT_FRAME_LIMITS, maxTotalBytes: 8 };
  expect(decodeAssistantFiles([file("12345"), file("67890"), file("1")], limits)).toHaveLength(1);
});

test("the name of an attached file hides nothing", () => {
  // U+202E reverses the writing direction and would make "gpj.exe" look like "exe.jpg", so it
  // becomes a blank.
  expect(assistantFileName("a/b:c\u202egpj.exe", "image/png")).toBe("a b c gpj.exe");
  expect(assistantFileName(" \n", "IMAGE/PNG", 5999)).toBe("file-5.png");
});
