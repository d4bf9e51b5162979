import { nodesCtx } from "@milkdown/kit/core";
import type { MilkdownPlugin } from "@milkdown/kit/ctx";
import type { Node } from "@milkdown/kit/prose/model";
import type { EditorState, Transaction } from "@milkdown/kit/prose/state";

/** Blocks can bear the name by which quotes find them. */
export const blockNames: MilkdownPlugin = (ctx) => async () => {
  ctx.update(nodesCtx, (nodes) =>
    nodes.map(([name, spec]) =>
      spec.group?.includes("block")
        ? [name, { ...spec, attrs: { ...spec.attrs, blockId: { default: null } } }]
        : [name, spec],
    ),
  );
};

export const blockIdOf = (node: Node): string | null => node.attrs.blockId ?? null;

export const newBlockId = () => crypto.randomUUID().slice(0, 8);

const blocksOf = (doc: Node): Node[] =>
  Array.from({ length: doc.childCount }, (_, index) => doc.child(index));

/** The blocks that took the place of others: what stands before and behind them is the same as before. */
export function pairChanged(before: Node, after: Node): [before: Node, after: Node][] {
  const [old, next] = [blocksOf(before), blocksOf(after)];
  while (old[0] && old[0] === next[0]) [old, next].map((blocks) => blocks.shift());
  while (old.length > 0 && old.at(-1) === next.at(-1)) [old, next].map((blocks) => blocks.pop());
  return next.flatMap((node, index) => (old[index] ? [[old[index], node]] : []));
}

/**
 * One name for one block: a divided paragraph has it twice, and one that became a heading has lost it. `isNew` tells
 * what was written just now: behind a quoted block it would count as a part of it.
 */
export function settleNames(
  { doc: before }: EditorState,
  { doc, tr }: EditorState,
  isNew: (node: Node) => boolean,
): Transaction | null {
  const blocks = blocksOf(doc);
  const owners = new Map<string, Node>();
  for (const node of blocks) {
    const id = blockIdOf(node);
    const owner = id && owners.get(id);
    if (id && (!owner || owner.content.size === 0)) owners.set(id, node);
  }
  const inherited = new Map(
    pairChanged(before, doc).flatMap(([old, node]) => {
      const id = blockIdOf(old);
      return id && !owners.has(id) && !blockIdOf(node) ? [[node, id]] : [];
    }),
  );
  let previousId: string | null = null;
  doc.forEach((node, offset) => {
    const own = blockIdOf(node);
    let id = own && owners.get(own) === node ? own : (inherited.get(node) ?? null);
    if (!id && previousId && (own || isNew(node))) id = newBlockId();
    if (id !== own) tr.setNodeAttribute(offset, "blockId", id);
    previousId = id;
  });
  return tr.docChanged ? tr : null;
}
