import type { Node } from "@milkdown/kit/prose/model";
import { type EditorState, TextSelection, type Transaction } from "@milkdown/kit/prose/state";
import { followPieces } from "@/shared/lib/merge/followPieces";
import { splitWords, tellGaps } from "./followCursor";

/** A block, an item of a list, a word … */
export interface Piece {
  node: Node;
  /** By this it is found again, though it may have been changed. */
  text: string;
  /** Another where something was changed. */
  key: string;
}

export interface PlacedPiece extends Piece {
  from: number;
  to: number;
}

/** Touches only what differs, so that the cursor stays among its words, and what was typed can be undone. */
export function replaceChanged(state: EditorState, old: PlacedPiece[], next: Piece[]): Transaction {
  const { tr, selection } = state;
  replacePieces(tr, old, next, 0);
  if (selection instanceof TextSelection) {
    // What others add right there stands behind it.
    const [anchor, head] = [selection.anchor, selection.head].map((place) =>
      tr.doc.resolve(tr.mapping.map(place, -1)),
    );
    if (anchor && head) tr.setSelection(TextSelection.between(anchor, head));
  }
  return tr.setMeta("addToHistory", false);
}

/** `start`: where the first of them would stand. */
function replacePieces(
  tr: Transaction,
  old: PlacedPiece[],
  next: Piece[],
  start: number,
  areWords = false,
): void {
  const { kept, added } = followPieces<Piece>(old, next, !areWords);
  // From the end, so that the places before stay true.
  for (let at = old.length; at >= 0; at--) {
    const piece = old[at];
    if (piece) replacePiece(tr, piece, kept[at]);
    const nodes = added[at]?.map(({ node }) => node) ?? [];
    if (nodes.length > 0) tr.insert(old[at - 1]?.to ?? start, nodes);
  }
}

function replacePiece(tr: Transaction, { node, key, from, to }: PlacedPiece, next: Piece | undefined): void {
  if (!next) tr.delete(from, to);
  else if (key === next.key) return;
  else if (node.type !== next.node.type || node.isLeaf) tr.replaceWith(from, to, next.node);
  else {
    const read = node.inlineContent ? readWords : readChildren;
    replacePieces(tr, read(node, from + 1), read(next.node, 0), from + 1, node.inlineContent);
    if (!node.hasMarkup(next.node.type, next.node.attrs)) tr.setNodeMarkup(from, null, next.node.attrs);
  }
}

function readChildren(parent: Node, start: number): PlacedPiece[] {
  const pieces: PlacedPiece[] = [];
  parent.forEach((node, offset) => {
    const from = start + offset;
    pieces.push({ node, from, to: from + node.nodeSize, text: node.textContent, key: JSON.stringify(node) });
  });
  return pieces;
}

function readWords(parent: Node, start: number): PlacedPiece[] {
  const pieces: PlacedPiece[] = [];
  parent.forEach((node, offset) => {
    const words = node.isText ? splitWords(node.text ?? "") : [""];
    const looks = JSON.stringify(node.isText ? node.marks : node);
    let from = 0;
    tellGaps(words).forEach((told, at) => {
      const to = from + (words[at]?.length || node.nodeSize);
      const key = looks + told;
      const word = node.isText ? node.cut(from, to) : node;
      pieces.push({ node: word, from: start + offset + from, to: start + offset + to, text: key, key });
      from = to;
    });
  });
  // Somebody is in the middle of a sentence; markdown knows no gap there.
  const [word, gap] = pieces.slice(-2);
  if (!word || !gap?.node.isText || gap.node.text?.trim()) return pieces;
  return [...pieces.slice(0, -2), { ...word, to: gap.to }];
}
