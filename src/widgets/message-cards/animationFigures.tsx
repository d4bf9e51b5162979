/*
 * Draws the small figures that a card can animate: a die, a coin, confetti and a tick. Each gets
 * only its result and whether it is playing, and tells the stylesheet its phase through
 * `data-state` or, for confetti, by being there at all. Just the die keeps state and a timer; the
 * others follow from their props.
 */
import { type CSSProperties, useEffect, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import "./animations.css";

interface FigureProps {
  /** On which side it lands. */
  segment: string | undefined;
  isPlaying: boolean;
}

/**
 * In units of the 48 by 48 view box of the die.
 */
type Pip = readonly [x: number, y: number];

/**
 * The order matters: the face with n pips stands at index n - 1.
 */
const FACES: readonly (readonly Pip[])[] = [
  [[24, 24]],
  [
    [13, 13],
    [35, 35],
  ],
  [
    [12, 12],
    [24, 24],
    [36, 36],
  ],
  [
    [13, 13],
    [35, 13],
    [13, 35],
    [35, 35],
  ],
  [
    [13, 13],
    [35, 13],
    [24, 24],
    [13, 35],
    [35, 35],
  ],
  [
    [13, 12],
    [35, 12],
    [13, 24],
    [35, 24],
    [13, 36],
    [35, 36],
  ],
];
const ROLL_STEP_MS = 80;

export function CardDice({ segment = "", isPlaying }: FigureProps) {
  const [rolled, setRolled] = useState(1);
  // The timer runs only while playing, and the cleanup stops it when the figure settles or is
  // removed.
  useEffect(() => {
    if (!isPlaying) return;
    // The random part gives 0 to 5 for the six faces, so the roll is 1 to 6. It is only for show
    // and has no bearing on where the die lands.
    const timer = setInterval(() => setRolled(1 + Math.floor(Math.random() * FACES.length)), ROLL_STEP_MS);
    return () => clearInterval(timer);
  }, [isPlaying]);
  // Takes a single digit from 1 to 6, with spaces around it allowed: " 4 " lands on 4, while "7",
  // "12" or an empty text land on 1.
  const landed = /^[1-6]$/.test(segment.trim()) ? Number(segment) : 1;
  const face = isPlaying ? rolled : landed;
  return (
    <div data-state={isPlaying ? "rolling" : "settled"} data-face={face} className="qlo-anim-dice">
      <CardDiceFace face={face} />
    </div>
  );
}

function CardDiceFace({ face }: { face: number }) {
  const { t } = useI18n();
  return (
    <svg role="img" aria-label={t("Кубик: {{face}}", { face })} viewBox="0 0 48 48" className="size-12">
      <rect x={1} y={1} width={46} height={46} rx={10} className="fill-card stroke-input" strokeWidth={2} />
      {FACES[face - 1]?.map(([cx, cy]) => (
        <circle key={`${cx} ${cy}`} cx={cx} cy={cy} r={3.6} className="fill-foreground" />
      ))}
    </svg>
  );
}

export function CardCoin({ segment, isPlaying }: FigureProps) {
  // Only the exact word "tails" gives tails; a missing or unknown segment lands on heads.
  const side = segment === "tails" ? "tails" : "heads";
  return (
    <div className="perspective-midrange">
      <div data-state={isPlaying ? "flying" : "settled"} data-side={side} className="qlo-anim-coin">
        <CardCoinFace side={isPlaying ? null : side} />
      </div>
    </div>
  );
}

/** Without a side it is still in the air. */
function CardCoinFace({ side }: { side: "heads" | "tails" | null }) {
  const { t } = useI18n();
  return (
    <span className="flex size-12 items-center justify-center rounded-full border-2 border-warning bg-[color-mix(in_srgb,var(--warning)_12%,var(--card))] font-semibold text-lg text-warning">
      {side && (side === "tails" ? t("Р") : t("О"))}
    </span>
  );
}

const PIECES = 26;
const COLORS = ["var(--primary)", "var(--success)", "var(--warning)", "var(--destructive)"];

function pieceStyle(index: number): CSSProperties & Record<`--qlo-${string}`, string> {
  // Looks random but depends on the index alone, so pieces don't jump when the card is drawn
  // again. Piece 1 gets 48: a shift of 48 % 21 - 10 = -4px, a turn of 120 + 144 = 264deg and a
  // delay of 8 * 0.02 = 0.16s.
  const chance = (37 * index + 11) % 100;
  return {
    left: `${(index / PIECES) * 100}%`,
    background: COLORS[index % COLORS.length],
    "--qlo-dx": `${(chance % 21) - 10}px`,
    "--qlo-rot": `${120 + 3 * chance}deg`,
    "--qlo-delay": `${(chance % 10) * 0.02}s`,
  };
}

export function CardConfetti({ isPlaying }: FigureProps) {
  // Confetti has no settled look, so its pieces leave the page when the play ends.
  if (!isPlaying) return null;
  return Array.from({ length: PIECES }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a piece is its number
    <span key={index} className="qlo-confetti-piece" style={pieceStyle(index)} />
  ));
}

/**
 * The path declares its length as 1, so dashes along the tick can be given as fractions of it,
 * whatever its real size.
 */
export function CardCheck({ isPlaying }: FigureProps) {
  return (
    <div
      data-state={isPlaying ? "drawing" : "settled"}
      className="qlo-anim-check-pop flex size-11 items-center justify-center rounded-full bg-[color-mix(in_srgb,var(--success)_12%,transparent)]"
    >
      <svg aria-hidden viewBox="0 0 24 24" className="size-7">
        <path
          d="M5 12.5 10 17.5 19 7"
          pathLength={1}
          fill="none"
          strokeWidth={2.5}
          strokeLinecap="round"
          strokeLinejoin="round"
          className="qlo-anim-check-path stroke-success"
        />
      </svg>
    </div>
  );
}
