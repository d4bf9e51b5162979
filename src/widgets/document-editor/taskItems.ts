import type { Ctx } from "@milkdown/kit/ctx";
import { paragraphSchema } from "@milkdown/kit/preset/commonmark";
import { keymap } from "@milkdown/kit/prose/keymap";
import type { Node } from "@milkdown/kit/prose/model";
import { splitListItem } from "@milkdown/kit/prose/schema-list";
import { type Command, Plugin } from "@milkdown/kit/prose/state";
import type { EditorView } from "@milkdown/kit/prose/view";
import { $prose, $remark } from "@milkdown/kit/utils";
import type { Nodes } from "mdast";

/** The writer of boxes asks each paragraph for its children, and an empty one has to have a list of them. */
export function writeEmptyTasks(ctx: Ctx) {
  ctx.update(paragraphSchema.key, (known) => (own) => {
    const spec = known(own);
    const { match, runner } = spec.toMarkdown;
    const write: typeof runner = (state, node) => {
      if (node.childCount > 0) runner(state, node);
      else state.addNode("paragraph", []);
    };
    return { ...spec, toMarkdown: { match, runner: write } };
  });
}

/** Markdown takes a box for text as long as nothing stands behind it. */
function readEmptyTasks(node: Nodes) {
  if (!("children" in node)) return;
  if (node.type === "listItem" && node.children[0]?.type === "paragraph") {
    const [text, ...others] = node.children[0].children;
    const box = text?.type === "text" && others.length === 0 && /^\[([ x])\]$/i.exec(text.value);
    if (box) {
      node.checked = box[1] !== " ";
      node.children[0].children = [];
    }
  }
  node.children.forEach(readEmptyTasks);
}

/** What is written behind a task that is done isn't done yet. */
const beginTask: Command = (state, dispatch) => {
  const { $from } = state.selection;
  const item = $from.node(-1);
  if (!item?.attrs.checked || $from.parentOffset === 0) return false;
  return splitListItem(item.type, { ...item.attrs, checked: false })(state, dispatch);
};

const BOX_WIDTH = 28;

/** The box is drawn by the style of its item, on the side where lines begin. */
function toggleTask(
  view: EditorView,
  _: number,
  { attrs }: Node,
  position: number,
  event: MouseEvent,
): boolean {
  const { target, offsetX } = event;
  if (typeof attrs.checked !== "boolean" || !view.editable) return false;
  if (!(target instanceof HTMLElement) || target !== view.nodeDOM(position)) return false;
  const isOnBox =
    getComputedStyle(target).direction === "rtl"
      ? offsetX > target.clientWidth - BOX_WIDTH
      : offsetX < BOX_WIDTH;
  if (isOnBox) view.dispatch(view.state.tr.setNodeAttribute(position, "checked", !attrs.checked));
  return isOnBox;
}

/** Items of a list with a box before them. */
export const taskItems = [
  $remark("emptyTasks", () => () => (tree) => readEmptyTasks(tree as Nodes)),
  $prose(() => keymap({ Enter: beginTask })),
  $prose(() => new Plugin({ props: { handleClickOn: toggleTask } })),
].flat();
