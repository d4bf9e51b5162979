interface MessageSegment {
  type: "markdown" | "citation";
  content: string;
}

const OPENING = /^\s*:::qlo-citation\{href="[^"]+"[^}]*\}\s*$/;
const CLOSING = /^\s*:::\s*$/;

/** Quotes of documents, and the text around them. A last quote may lack its end. */
export function splitCitationSegments(text: string): MessageSegment[] {
  if (!text.includes(":::qlo-citation{")) return [{ type: "markdown", content: text }];
  const segments: MessageSegment[] = [];
  let isQuote = false;
  let lines: string[] = [];
  const endSegment = () => {
    const content = lines.join("\n").trim();
    if (content) segments.push({ type: isQuote ? "citation" : "markdown", content });
    isQuote = !isQuote;
    lines = [];
  };
  for (const line of text.split("\n")) {
    if ((isQuote ? CLOSING : OPENING).test(line)) endSegment();
    else lines.push(line);
  }
  endSegment();
  return segments.length > 0 ? segments : [{ type: "markdown", content: text }];
}
