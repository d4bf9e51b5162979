/*
 * Builds the table by which tailwind-merge decides that two classes set the same thing, so that
 * the later one wins. `ALONE` lists whole classes, `NAMED` prefixes whose value doesn't matter,
 * `BY_VALUE` and `borders` prefixes whose value picks the group. `OVERRULED` adds the groups that
 * a wider class removes as well. All of it meets in `MERGE_CONFIG`, where the order of the keys is
 * the order of asking. A class that fits no group is kept and conflicts with nothing, so a new
 * utility has to be entered here before it can be overruled.
 */
import type { createTailwindMerge } from "tailwind-merge";

/**
 * Taken from the parameter of `createTailwindMerge`, so the compiler checks the table against the
 * installed library, while the type-only import adds nothing at run time.
 */
type MergeConfig = ReturnType<Parameters<typeof createTailwindMerge>[0]>;
type ClassGroups = MergeConfig["classGroups"];

/**
 * Accepts every value, so among the functions asked for one prefix it has to come last. Exact
 * words are not affected, as the library looks for those before it asks a function.
 */
const any = () => true;
/** "[9px]", "[calc(…)]": a measure, where a name or a variable would be a colour. */
const isMeasure = (value: string) => /^\[(?:length:|[-.\d]|(?:calc|min|max|clamp)\()/.test(value);
const isNumber = (value: string) => /^[\d.]+$/.test(value);
/**
 * "[0_1px_2px_black]" and "[inset_0_1px_#fff]" are shadows; "[#fff]" and "[var(--glow)]" fail here
 * and count as the shadow's colour.
 */
const isShadow = (value: string) => /^\[(?:inset_)?[-.\d]/.test(value);

/**
 * Splits at single spaces. The joined pieces of `NAMED` therefore end in a space, all but the
 * last, or `columns` and `p` would become the one name `columnsp`.
 */
const words = (text: string) => text.split(" ");

/** The name of these says what they set, whatever the value. */
const NAMED =
  "h w size min-h min-w max-h max-w basis grow shrink order z gap gap-x gap-y grid-cols grid-rows col row aspect columns " +
  "p px py ps pe pt pr pb pl m mx my ms me mt mr mb ml space-x space-y inset inset-x inset-y start end top right bottom left " +
  "rounded rounded-s rounded-e rounded-t rounded-r rounded-b rounded-l rounded-tl rounded-tr rounded-br rounded-bl " +
  "leading tracking line-clamp opacity duration delay ease transition animate scale scale-x scale-y rotate rotate-x rotate-y translate translate-x translate-y origin " +
  "cursor blur backdrop-blur saturate brightness from via to fill accent caret underline-offset outline-offset list overscroll overscroll-x overscroll-y " +
  "scroll-m scroll-mt scroll-mb scroll-p scroll-px scroll-py scroll-pt scroll-pb touch select resize self justify-self justify-items place-items place-self pointer-events will-change field-sizing appearance";

/** Names that stand alone, by what they set. */
const ALONE: Record<string, string> = {
  display: "block inline-block inline flex inline-flex grid inline-grid table contents flow-root hidden",
  position: "static fixed absolute relative sticky",
  visibility: "visible invisible collapse",
  isolation: "isolate isolation-auto",
  "flex-direction": "flex-row flex-row-reverse flex-col flex-col-reverse",
  "flex-wrap": "flex-wrap flex-nowrap flex-wrap-reverse",
  "font-style": "italic not-italic",
  "text-transform": "uppercase lowercase capitalize normal-case",
  "text-decoration": "underline overline line-through no-underline",
  "text-overflow": "text-ellipsis text-clip",
  "text-wrap": "text-wrap text-nowrap text-balance text-pretty",
  "text-align": "text-left text-center text-right text-justify text-start text-end",
  truncate: "truncate",
  sr: "sr-only not-sr-only",
  "border-collapse": "border-collapse border-separate",
  "open-row": "is-open-here is-in-call",
};

/**
 * A size that is missing here is taken for a colour: `text-6xl text-primary` would lose its size,
 * as both fall into "text-color". With "xl" listed, `text-xl text-primary` keeps both.
 */
const TEXT_SIZES = words("2xs tiny ui message xs sm base lg xl 2xl 3xl 4xl 5xl");
const LAYERS = words("sticky floating panel widget drawer dialog popover alert toast banner");
/**
 * `ring-2` and `ring-[3px]` pass as widths; `ring-primary` does not and goes on to the colour
 * group.
 */
const WIDTHS = ["", isNumber, isMeasure];

/** Names that set one thing or another, by their value. What stands first is asked first. */
const BY_VALUE: ClassGroups = {
  flex: [{ flex: ["1", "auto", "initial", "none", isNumber, isMeasure] }],
  overflow: [{ overflow: words("auto hidden clip visible scroll") }],
  "overflow-x": [{ "overflow-x": [any] }],
  "overflow-y": [{ "overflow-y": [any] }],
  whitespace: [{ whitespace: [any] }],
  "align-items": [{ items: [any] }],
  "justify-content": [{ justify: [any] }],
  "align-content": [{ content: words("center start end between around evenly stretch") }],
  "vertical-align": [{ align: [any] }],
  "object-fit": [{ object: words("contain cover fill none scale-down") }],
  "object-position": [{ object: [any] }],
  "table-layout": [{ table: ["auto", "fixed"] }],
  "font-size": [{ text: [...TEXT_SIZES, isMeasure] }],
  "text-color": [{ text: [any] }],
  "font-weight": [{ font: [...words("thin light normal medium semibold bold extrabold black"), isNumber] }],
  "font-family": [{ font: [any] }],
  "bg-image": [{ bg: ["none", { linear: [any], gradient: [any] }] }],
  "bg-color": [{ bg: [any] }],
  "border-style": [{ border: words("solid dashed dotted double hidden none") }],
  "outline-style": [{ outline: ["none", "hidden", "solid", "dashed"] }],
  "outline-width": [{ outline: WIDTHS }],
  "outline-color": [{ outline: [any] }],
  "ring-inset": ["ring-inset"],
  "ring-offset-width": [{ "ring-offset": WIDTHS }],
  "ring-offset-color": [{ "ring-offset": [any] }],
  "ring-width": [{ ring: WIDTHS }],
  "ring-color": [{ ring: [any] }],
  shadow: [{ shadow: ["", ...words("none 2xs xs sm md lg xl 2xl card popover dialog"), isShadow] }],
  "shadow-color": [{ shadow: [any] }],
  "decoration-width": [{ decoration: [isNumber, isMeasure] }],
  "decoration-color": [{ decoration: [any] }],
  "stroke-width": [{ stroke: [isNumber, isMeasure] }],
  stroke: [{ stroke: [any] }],
  z: [{ z: [...LAYERS, any] }],
};

const SIDES = ["-x", "-y", "-s", "-e", "-t", "-r", "-b", "-l"];
/**
 * Makes a width and a colour group for the whole border and for each side, width first because the
 * colour takes any value. `border-t-2` lands in "border-width-t" and `border-t-primary` in
 * "border-color-t", so the two can stand together.
 */
const borders = ["", ...SIDES].map(
  (side): ClassGroups => ({
    [`border-width${side}`]: [{ [`border${side}`]: WIDTHS }],
    [`border-color${side}`]: [{ [`border${side}`]: [any] }],
  }),
);

/**
 * Group and prefix share one name here, which is why `OVERRULED` can speak of "px" or "w"
 * directly. `px-2 px-4` becomes `px-4`.
 */
const named = words(NAMED).map((name): ClassGroups => ({ [name]: [{ [name]: ["", any] }] }));
/**
 * These classes are matched whole: `flex hidden` leaves `hidden`, as both are in "display".
 */
const alone = Object.entries(ALONE).map(([group, names]): ClassGroups => ({ [group]: words(names) }));

const withSides = (name: string, sides: string[] = SIDES) => sides.map((side) => name + side);
/**
 * Works one way, from a later wide class to earlier narrow ones: `px-2 p-4` leaves `p-4`, but `p-4
 * px-2` keeps both. The entries are names of groups, not classes. `text-sm` is in "font-size" and
 * so drops an earlier `leading-5`, because a text size in Tailwind can bring its own line height.
 */
const OVERRULED: MergeConfig["conflictingClassGroups"] = {
  ...Object.fromEntries(
    ["p", "m", "scroll-p", "scroll-m"].flatMap((name) => [
      [name, words("x y s e t r b l").map((side) => name + side)],
      [`${name}x`, words("s e r l").map((side) => name + side)],
      [`${name}y`, words("t b").map((side) => name + side)],
    ]),
  ),
  ...Object.fromEntries(
    ["border-width", "border-color"].flatMap((name) => [
      [name, withSides(name)],
      [`${name}-x`, withSides(name, ["-s", "-e", "-r", "-l"])],
      [`${name}-y`, withSides(name, ["-t", "-b"])],
    ]),
  ),
  overflow: ["overflow-x", "overflow-y"],
  overscroll: ["overscroll-x", "overscroll-y"],
  inset: words("inset-x inset-y start end top right bottom left"),
  "inset-x": words("start end right left"),
  "inset-y": ["top", "bottom"],
  flex: ["basis", "grow", "shrink"],
  gap: ["gap-x", "gap-y"],
  "place-items": ["align-items", "justify-items"],
  "place-self": ["self", "justify-self"],
  size: ["w", "h"],
  "font-size": ["leading"],
  "line-clamp": ["display", "overflow"],
  truncate: ["text-overflow", "overflow", "overflow-x", "overflow-y", "whitespace"],
  sr: words(
    "position size w h overflow overflow-x overflow-y whitespace p px py ps pe pt pr pb pl m mx my ms me mt mr mb ml",
  ),
  translate: ["translate-x", "translate-y"],
  rounded: withSides("rounded", ["-s", "-e", "-t", "-r", "-b", "-l", "-tl", "-tr", "-br", "-bl"]),
  "rounded-t": ["rounded-tl", "rounded-tr"],
  "rounded-r": ["rounded-tr", "rounded-br"],
  "rounded-b": ["rounded-br", "rounded-bl"],
  "rounded-l": ["rounded-tl", "rounded-bl"],
};

/** The classes that this client uses. The library's own list of all there are is five times as long. */
export const MERGE_CONFIG: MergeConfig = {
  cacheSize: 500,
  theme: {},
  classGroups: Object.assign({}, ...alone, BY_VALUE, ...borders, ...named),
  conflictingClassGroups: OVERRULED,
  conflictingClassGroupModifiers: { "font-size": ["leading"] },
  orderSensitiveModifiers: words(
    "* ** after backdrop before details-content file first-letter first-line marker placeholder selection",
  ),
};
