import { findTaskLines } from "@/widgets/message-text/messageTree";

const TASK_LINE = /^((?:[ \t]*>)*[ \t]*(?:[-*+]|\d{1,9}[.)])[ \t]+\[)([ xX])(?=\])/;

/** The text with one of its task boxes switched; null when there is no such box. */
export function toggleTaskInText(text: string, index: number): string | null {
  const lines = text.split("\n");
  const at = findTaskLines(text)[index] ?? -1;
  const line = lines[at];
  if (line === undefined || !TASK_LINE.test(line)) return null;
  lines[at] = line.replace(TASK_LINE, (_, start, mark) => start + (mark === " " ? "x" : " "));
  return lines.join("\n");
}
