/*
 * Shows a fixed-height stage with a figure that plays on arrival, on a changed result or on a tap,
 * depending on the block's trigger. A signature made from the block tells one result from the
 * next; a map outside the component remembers what was played, so mounting the block again doesn't
 * repeat it. One effect starts a play for a new signature, another records it and ends it after
 * the figure's own time.
 */
import { LoaderCircle } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { CardCheck, CardCoin, CardConfetti, CardDice } from "./animationFigures";
import { OWN_GESTURES } from "./cardLooks";
import { blockKey, type CardBlockProps } from "./cardState";

/**
 * A card 12 seconds old still plays when it mounts, one 45 seconds old appears settled.
 */
const FRESH_MS = 30_000;

/** `ms`: until it has settled. */
const ANIMATIONS = {
  "@dice": { Figure: CardDice, height: 72, ms: 900 },
  "@coin": { Figure: CardCoin, height: 72, ms: 850 },
  "@confetti": { Figure: CardConfetti, height: 96, ms: 1100 },
  "@check": { Figure: CardCheck, height: 64, ms: 600 },
  "@spinner": { Figure: null, height: 44, ms: 0 },
};

/** What each block has played last. */
const played = new Map<string, string>();

/**
 * The id is the figure's `key`, so raising it mounts a new figure and restarts even a play that is
 * still running.
 */
const playAgain = ({ id }: { id: number }) => ({ id: id + 1, isPlaying: true });

/** A small stage: it plays once for a new card, and again when its app changes the result. */
export function CardAnimShelf({ block, ...place }: CardBlockProps<"anim">) {
  const { t } = useI18n();
  const { ref, trigger, segment } = block;
  const { card } = place;
  const { Figure, height, ms } = ANIMATIONS[ref];
  const key = blockKey(place);
  const signature = [ref, segment, block.rev ?? card.rev].join(":");
  const isVisible = useDocumentVisible();
  // The hook has to stay on the left of `&&`: on the right it would be skipped for the spinner,
  // and the order of hooks would change with `ref`.
  const canMove = !usePrefersReducedMotion() && Figure !== null;

  const [play, setPlay] = useState(() => {
    const isFresh = Date.now() - card.createdAt < FRESH_MS && played.get(key) !== signature;
    return { id: 0, isPlaying: canMove && trigger === "new" && isFresh };
  });

  // Starts with the signature of the first render, which the initial state has already dealt with.
  const seen = useRef(signature);
  useEffect(() => {
    // Nobody would see it on a hidden page.
    if (!isVisible || seen.current === signature) return;
    // Set only once the page is visible, so a result that came while it was hidden plays on
    // return.
    seen.current = signature;
    if (canMove && trigger === "new") setPlay(playAgain);
  }, [signature, isVisible, canMove, trigger]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each play has its own time
  useEffect(() => {
    if (!play.isPlaying) return;
    played.set(key, signature);
    // Keeps the id, so the figure settles in place instead of being mounted again.
    const timer = setTimeout(() => setPlay(({ id }) => ({ id, isPlaying: false })), ms);
    return () => clearTimeout(timer);
  }, [play.id, play.isPlaying, key, signature, ms]);

  const shelf = {
    "data-testid": "qlo-anim-shelf",
    "data-ref": ref,
    style: { height },
    className: "relative flex w-full items-center justify-center overflow-hidden rounded-md",
  };
  const figure = Figure ? (
    <Figure key={play.id} segment={segment} isPlaying={play.isPlaying && canMove} />
  ) : (
    <LoaderCircle
      aria-hidden
      className="size-6 animate-spin text-muted-foreground motion-reduce:animate-none"
    />
  );
  if (trigger !== "tap" || !canMove) return <div {...shelf}>{figure}</div>;
  return (
    <button
      type="button"
      aria-label={t("Проиграть анимацию")}
      {...shelf}
      className={`${shelf.className} cursor-pointer outline-none hover:bg-muted/60 focus-visible:focus-ring`}
      onClick={() => setPlay(playAgain)}
      {...OWN_GESTURES}
    >
      {figure}
    </button>
  );
}
