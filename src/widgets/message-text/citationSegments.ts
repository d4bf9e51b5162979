interface MessageSegment {
  type: "markdown" | "citation";
  content: string;
  /** Of the quoted document. */
  href?: string;
}

const OPENING = /^\s*:::qlo-citation\{href="([^"]+)"[^}]*\}\s*$/;
const CLOSING = /^\s*:::\s*$/;

/** Quotes of documents, and the text around them. A last quote may lack its end. */
export function splitCitationSegments(text: string): MessageSegment[] {
  if (!text.includes(":::qlo-citation{")) return [{ type: "markdown", content: text }];
  const segments: MessageSegment[] = [];
  let href: string | undefined;
  let lines: string[] = [];
  const endSegment = () => {
    const content = lines.join("\n").trim();
    if (content)
      segments.push(href === undefined ? { type: "markdown", content } : { type: "citation", content, href });
    lines = [];
  };
  for (const line of text.split("\n")) {
    const opened = href === undefined ? OPENING.exec(line)?.[1] : undefined;
    const isClosed = href !== undefined && CLOSING.test(line);
    if (opened === undefined && !isClosed) {
      lines.push(line);
      continue;
    }
    endSegment();
    href = opened;
  }
  endSegment();
  return segments.length > 0 ? segments : [{ type: "markdown", content: text }];
}
