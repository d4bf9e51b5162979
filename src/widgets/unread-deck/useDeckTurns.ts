import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { create } from "zustand";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import { useHeldSteady } from "@/widgets/lists/steadyRows";
import { type Deck, type LaidCard, newestWaiting, pickShownCard, returnDelay, stepCard } from "./deckModel";

const motion = loadAfterStart(() => import("./deckMotion"));

/** By deck: a row that scrolls away and back shows the same card. The other decks show the newest. */
const useLaidCards = create<Readonly<Record<string, LaidCard | undefined>>>()(() => ({}));

/** Which chat of a stream lies on top of its deck. `openId`: the one that is open beside the list. */
export function useDeckTurns(
  stack: RefObject<HTMLElement | null>,
  deck: Deck,
  deckKey: string,
  openId: string | null,
) {
  const isCalm = usePrefersReducedMotion();
  const stored = useLaidCards((laid) => laid[deckKey]);
  const [risingId, setRisingId] = useState<string | null>(null);
  const isTurning = useRef(false);
  const openHere = openId !== null && deck.faces.has(openId) ? openId : null;
  const laid = stored && deck.faces.has(stored.id) ? stored : undefined;
  // The card that is pressed is the one that opens, also when another chat gets a message meanwhile.
  const shownId = useHeldSteady(pickShownCard(deck, laid?.id));

  const turnTo = async (id: string, next: LaidCard | undefined) => {
    if (isTurning.current) return;
    const readLaid = () => useLaidCards.getState()[deckKey];
    const before = readLaid();
    // A chat that was opened during the turn stays on top.
    const lay = () => readLaid() === before && useLaidCards.setState({ [deckKey]: next });
    const play = motion.current?.playFlip;
    if (isCalm || !play || !stack.current?.animate) return void lay();
    isTurning.current = true;
    flushSync(() => setRisingId(id));
    const reset = await play(stack.current);
    flushSync(() => {
      lay();
      setRisingId(null);
    });
    reset();
    isTurning.current = false;
  };

  useEffect(() => {
    if (openHere) useLaidCards.setState({ [deckKey]: { id: openHere, newestThen: null } });
  }, [deckKey, openHere]);

  const returnToNewest = useEffectEvent(() => {
    const [newest] = deck.queue;
    if (newest) void turnTo(newest, undefined);
  });
  const delay = shownId === openHere || risingId ? null : returnDelay(deck, laid);
  useEffect(() => {
    if (delay === null) return;
    const timer = setTimeout(returnToNewest, delay);
    return () => clearTimeout(timer);
  }, [delay]);

  return {
    shown: deck.faces.get(shownId ?? ""),
    /** On its way to the top. */
    rising: deck.faces.get(risingId ?? ""),
    hasNext: stepCard(deck, shownId, 1) !== null,
    turn(direction: 1 | -1) {
      const next = stepCard(deck, shownId, direction);
      if (next) void turnTo(next, { id: next, newestThen: newestWaiting(deck) });
      else if (!isCalm) motion.current?.shakeCard(stack.current);
    },
  };
}
