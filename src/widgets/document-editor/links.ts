import { parserCtx } from "@milkdown/kit/core";
import type { Ctx } from "@milkdown/kit/ctx";
import { linkAttr, linkSchema } from "@milkdown/kit/preset/commonmark";
import type { Node } from "@milkdown/kit/prose/model";
import { Plugin } from "@milkdown/kit/prose/state";
import type { Transform } from "@milkdown/kit/prose/transform";
import type { EditorView } from "@milkdown/kit/prose/view";
import { $prose } from "@milkdown/kit/utils";

/** What is typed behind a link is no part of it, and links open beside the client. */
export function configureLinks(ctx: Ctx) {
  ctx.update(linkSchema.key, (known) => (own) => ({ ...known(own), inclusive: false }));
  ctx.set(linkAttr.key, () => ({ target: "_blank", rel: "noopener noreferrer" }));
}

const MAYBE_ADDRESS = /\S*(?:[:@]|www\.)\S+/gi;

/** Makes links of the addresses that end between two places: markdown reads each address as one. */
export function linkAddresses(tr: Transform, from: number, to: number, parse: (text: string) => Node) {
  tr.doc.nodesBetween(from, to, (block, position) => {
    if (!block.isTextblock || block.type.spec.code) return;
    const text = block.textBetween(0, block.content.size, undefined, " ");
    for (const { 0: word, index } of text.matchAll(MAYBE_ADDRESS)) {
      const start = position + 1 + index;
      const end = start + word.length;
      if (end < from || end >= to || !isToBeLinked(tr.doc, start, end)) continue;
      const read = parse(word).firstChild;
      if (read?.type.name !== "paragraph" || read.textContent !== word) continue;
      read.forEach(({ marks, nodeSize }, offset) => {
        for (const mark of marks) tr.addMark(start + offset, start + offset + nodeSize, mark);
      });
    }
  });
}

/** Some of it is no link yet, and none is code or a link that leads elsewhere than it says. */
function isToBeLinked(doc: Node, from: number, to: number): boolean {
  const states: ("plain" | "linked" | "other")[] = [];
  doc.nodesBetween(from, to, ({ isText, text, marks }) => {
    if (!isText) return;
    const link = marks.find(({ type }) => type.name === "link");
    const isOther = marks.some(({ type }) => type.spec.code) || (link && link.attrs.href !== text);
    states.push(isOther ? "other" : link ? "linked" : "plain");
  });
  return states.includes("plain") && !states.includes("other");
}

/** Where one writes, a plain click only sets the cursor. Elsewhere the browser itself opens links. */
function openLink({ editable }: EditorView, _: number, event: MouseEvent): boolean {
  const link = event.target instanceof Element ? event.target.closest("a") : null;
  if (!link?.getAttribute("href") || !editable || !(event.ctrlKey || event.metaKey)) return false;
  window.open(link.href, "_blank", "noopener,noreferrer");
  return true;
}

export const links = $prose(
  (ctx) =>
    new Plugin({
      appendTransaction(changes, before, after) {
        if (!changes.some(({ docChanged }) => docChanged)) return null;
        const { tr } = after;
        linkAddresses(tr, before.selection.from, after.selection.from, ctx.get(parserCtx));
        return tr.docChanged ? tr : null;
      },
      props: { handleClick: openLink },
    }),
);
