import { createStore } from "zustand/vanilla";
import type { MentionEntity } from "@/entities/drafts/records";
import { commonEnds } from "@/shared/lib/text/commonEnds";
import { clampSelection, type TextRange } from "./formatting";
import { type MentionedText, remapMentionsAfterEdit, replaceRangeWithMentions } from "./mentionRanges";
import { createTextHistory, type TextVersion } from "./textHistory";
import { detectActiveTrigger, endsQuery, type MentionTrigger } from "./triggers";
import { mentionTypedName, type OfferPeople, type PlainSign, plainSignsIn } from "./typedName";

export type TextField = HTMLTextAreaElement;

interface FieldTextState extends TextVersion {
  /** The text was read from where it is kept, and nothing has changed it since. */
  isAsStored: boolean;
  trigger: MentionTrigger | null;
  /** -1: none, until one is chosen. */
  activeIndex: number;
  plainSigns: readonly PlainSign[];
  /** An input method is putting a word together. */
  isComposing: boolean;
  /** Which field is to take the focus once it shows this text, and what to select there. */
  focusRequest: { field: TextField; selection: TextRange } | null;
}

const AT_START: TextRange = { start: 0, end: 0 };
const EMPTY: FieldTextState = {
  text: "",
  mentions: [],
  selection: AT_START,
  isAsStored: false,
  trigger: null,
  activeIndex: 0,
  plainSigns: [],
  isComposing: false,
  focusRequest: null,
};
const CLOSED = { trigger: null, activeIndex: 0 };
const RUN_BY_GROWTH: Record<number, "typing" | "deleting"> = { 1: "typing", [-1]: "deleting" };

/** What stands in one field, and the way back to what stood there before. */
export function createFieldText(offerPeople: OfferPeople) {
  const store = createStore<FieldTextState>()(() => EMPTY);
  const get = store.getState;
  const history = createTextHistory();

  /** A field that doesn't show the last change yet can't tell where its caret will be. */
  const selectionIn = (field: TextField | null | undefined) =>
    clampSelection(
      field?.value === get().text
        ? { start: field.selectionStart, end: field.selectionEnd }
        : get().selection,
      get().text.length,
    );

  /** Where they stand in the changed text. One behind which a name is begun anew is a sign like others. */
  function movePlainSigns({ text, selection }: TextVersion): PlainSign[] {
    const { text: before, plainSigns } = get();
    const moved = remapMentionsAfterEdit(before, text, plainSigns, selection.end);
    return moved.filter(({ end }) => end !== selection.start);
  }

  const show = (next: TextVersion, field?: TextField | null, isAsStored = false) =>
    store.setState({
      ...next,
      ...CLOSED,
      plainSigns: movePlainSigns(next),
      isAsStored,
      focusRequest: field ? { field, selection: next.selection } : null,
    });

  function put(next: TextVersion, field?: TextField | null) {
    history.record({ ...get(), selection: selectionIn(field) }, next);
    show(next, field);
  }

  function replace(
    range: TextRange,
    inserted: string,
    field?: TextField | null,
    added: readonly MentionEntity[] = [],
  ) {
    const { text, mentions } = get();
    const { caret, ...next } = replaceRangeWithMentions(text, mentions, range, inserted, added);
    put({ ...next, selection: { start: caret, end: caret } }, field);
  }

  /** Looks for a sign at the caret that asks for suggestions. */
  function follow(change: Partial<FieldTextState>) {
    const next = { ...get(), ...change };
    const { text, selection, mentions, isComposing, trigger: known } = next;
    const found = isComposing ? null : detectActiveTrigger(text, selection, mentions);
    const isSameSlash =
      found?.kind === "slash" && known?.kind === "slash" && found.triggerIndex === known.triggerIndex;
    const trigger = isSameSlash ? { ...found, level: known.level, category: known.category } : found;
    // "/help" and "₽/шт" at the end of a message are words: Enter must not choose from the menu there.
    const isWord = trigger?.kind === "slash" && trigger.level === 1 && trigger.query !== "";
    store.setState({ ...change, trigger, activeIndex: isWord ? -1 : 0 });
  }

  /** The name before the caret is written. */
  function endName() {
    const { plainSigns, isAsStored, ...version } = get();
    if (!isAsStored) store.setState({ mentions: mentionTypedName(version, plainSigns, offerPeople) });
  }

  /** What the field reports after a key, a cut or a paste. */
  function edit(field: TextField) {
    const { text, mentions, isComposing } = get();
    const { value } = field;
    const selection = clampSelection({ start: field.selectionStart, end: field.selectionEnd }, value.length);
    const moved = remapMentionsAfterEdit(text, value, mentions, selection.end);
    const next = { text: value, selection, mentions: moved };
    const plainSigns = movePlainSigns(next);
    const isNameOver =
      !isComposing && value.length > text.length && endsQuery(value.charAt(selection.start - 1));
    if (isNameOver) next.mentions = mentionTypedName(next, plainSigns, offerPeople);
    const run = isComposing ? "composing" : RUN_BY_GROWTH[value.length - text.length];
    history.record(get(), next, run);
    // Whoever types has the caret already, and it must not go back.
    follow({ ...next, plainSigns, isAsStored: false, focusRequest: null });
  }

  return {
    store,
    selectionIn,
    put,
    replace,
    edit,
    endName,

    select(field: TextField) {
      const { selection: known } = get();
      const selection = selectionIn(field);
      if (selection.start === known.start && selection.end === known.end) return;
      endName();
      follow({ selection });
    },

    /** Once the field shows the text, the caret stands in it where it stands here. */
    focus(field: TextField | null) {
      if (field) store.setState(({ selection }) => ({ focusRequest: { field, selection } }));
    },

    stepInHistory(direction: "undo" | "redo", field: TextField) {
      const version = history.step(direction, get());
      if (version) show(version, field);
    },

    startComposing() {
      history.endRun();
      store.setState({ isComposing: true, ...CLOSED });
    },
    endComposing(field: TextField) {
      store.setState({ isComposing: false });
      edit(field);
    },

    closeSuggestions() {
      if (get().trigger) store.setState(CLOSED);
    },
    refuseSuggestions() {
      store.setState(({ trigger, plainSigns }) => {
        if (!trigger) return CLOSED;
        const { triggerIndex: start } = trigger;
        return { ...CLOSED, plainSigns: [...plainSigns, { start, end: start + 1 }] };
      });
    },

    /** Another text, with no way back to the one before. The caret goes to its end. */
    load({ text, mentions }: MentionedText, isAsStored = false) {
      history.clear();
      store.setState({ plainSigns: [] });
      show({ text, mentions, selection: { start: text.length, end: text.length } }, null, isAsStored);
    },

    /**
     * What is kept was changed elsewhere. The way back leads to what stood here; the caret keeps its place in the words,
     * or stays behind them.
     */
    follow({ text, mentions }: MentionedText, field: TextField | null) {
      const { text: before } = get();
      const { end: tail } = commonEnds(before, text);
      const move = (at: number) =>
        at < before.length - tail ? Math.min(at, text.length - tail) : at + text.length - before.length;
      const selection = selectionIn(field);
      const next = { text, mentions, selection: { start: move(selection.start), end: move(selection.end) } };
      history.record({ ...get(), selection }, next);
      show(next, field, true);
    },

    /** Whom a message names without calling him isn't to be called in its correction. */
    keepPlainNames(said: readonly string[]) {
      store.setState((shown) => ({ plainSigns: plainSignsIn(shown).map((sign) => ({ ...sign, said })) }));
    },

    reset() {
      history.clear();
      store.setState(EMPTY);
    },
  };
}

export type FieldText = ReturnType<typeof createFieldText>;
