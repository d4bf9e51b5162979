import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { create } from "zustand";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { autoAdvanceTarget, type Deck, pickShownCard, stepCard } from "./deckModel";
import { playFlip, shakeCard } from "./deckMotion";

/** The card on top of each deck: a row that scrolls away and back shows the same one. */
const useShownCards = create<Readonly<Record<string, string>>>()(() => ({}));

const ADVANCE_MS = 350;

/** Which chat of a stream lies on top of its deck. `openId`: the one that is open beside the list. */
export function useDeckTurns(
  stack: RefObject<HTMLElement | null>,
  deck: Deck,
  deckKey: string,
  openId: string | null,
) {
  const isCalm = usePrefersReducedMotion();
  const stored = useShownCards((shown) => shown[deckKey]);
  const [risingId, setRisingId] = useState<string | null>(null);
  const isTurning = useRef(false);
  const openHere = openId !== null && deck.faces.has(openId) ? openId : null;
  const shownId = pickShownCard(deck, stored);
  const show = (id: string) => useShownCards.setState({ [deckKey]: id });

  const turnTo = async (id: string) => {
    if (isTurning.current) return;
    if (isCalm || !stack.current?.animate) return show(id);
    isTurning.current = true;
    flushSync(() => setRisingId(id));
    const reset = await playFlip(stack.current);
    flushSync(() => {
      show(id);
      setRisingId(null);
    });
    reset();
    isTurning.current = false;
  };

  useEffect(() => {
    if (openHere) useShownCards.setState({ [deckKey]: openHere });
  }, [deckKey, openHere]);

  const advance = useEffectEvent(() => {
    const next = autoAdvanceTarget(deck, shownId);
    if (next) void turnTo(next);
  });
  const isRead = shownId !== openHere && autoAdvanceTarget(deck, shownId) !== null;
  useEffect(() => {
    if (!isRead) return;
    const timer = setTimeout(advance, ADVANCE_MS);
    return () => clearTimeout(timer);
  }, [isRead]);

  return {
    shown: deck.faces.get(shownId ?? ""),
    /** On its way to the top. */
    rising: deck.faces.get(risingId ?? ""),
    hasNext: stepCard(deck, shownId, 1) !== null,
    turn(direction: 1 | -1) {
      const next = stepCard(deck, shownId, direction);
      if (next) void turnTo(next);
      else if (!isCalm) shakeCard(stack.current);
    },
  };
}
