import { emphasisSchema, strongSchema } from "@milkdown/kit/preset/commonmark";
import { strikethroughSchema } from "@milkdown/kit/preset/gfm";
import { markRule } from "@milkdown/kit/prose";
import { $inputRule } from "@milkdown/kit/utils";

/** Typed signs become a look only where they stand at words: in "2 * 3 * 4" they are meant. */
export const spanRules = [
  $inputRule((ctx) => markRule(/(?<!\*)\*([^*\s](?:[^*]*[^*\s])?)\*$/, emphasisSchema.type(ctx))),
  $inputRule((ctx) =>
    markRule(/(?<![\w:/])(?:\*\*|__)([^*_\s](?:[^*_]*[^*_\s])?)(?:\*\*|__)$/, strongSchema.type(ctx), {
      getAttr: ([typed]) => ({ marker: typed?.[0] }),
    }),
  ),
  $inputRule((ctx) => markRule(/(?<![\w:/])(~~?)(\S(?:.*?\S)?)\1$/, strikethroughSchema.type(ctx))),
];
