/*
 * Draws the theme modes as radio buttons, each under a small picture of the client in that theme.
 * The checked one follows the theme store, and a choice goes through applyThemeWithReveal, which
 * sets the mode there. Where the press had a place on the screen, that place is passed on as the
 * centre of the reveal.
 */
import { type ChangeEvent, useId } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { THEME_MODES, type ThemeMode, useThemeStore } from "@/shared/lib/theme/themeStore";
import { applyThemeWithReveal } from "./applyThemeWithReveal";

/**
 * These are keys for t, translated when drawn, so the names follow the language. The Record type
 * demands a name for each mode.
 */
export const THEME_NAMES: Record<ThemeMode, string> = {
  light: "Светлая",
  dark: "Тёмная",
  system: "Как в системе",
};

export function ThemePicker() {
  const { t } = useI18n();
  // Radio inputs with one name form one group. A generated name keeps two pickers on a page from
  // unchecking each other.
  const name = useId();
  const current = useThemeStore((state) => state.mode);

  // React reports a radio's change from its native click, so the coordinates can be read here. A
  // mouse press at 40, 300 has a detail of 1 and starts the circle there. An arrow key gives a
  // click with a detail of 0, and the theme changes at once, without a circle from the corner.
  const choose = (mode: ThemeMode, { nativeEvent }: ChangeEvent) => {
    // A choice made by the keyboard is a click too, but one without a place.
    const isPointed = nativeEvent instanceof MouseEvent && nativeEvent.detail > 0;
    void applyThemeWithReveal(
      mode,
      isPointed ? { x: nativeEvent.clientX, y: nativeEvent.clientY } : undefined,
    );
  };

  return (
    <div role="radiogroup" aria-label={t("Тема")} className="grid grid-cols-3 gap-3 max-md:w-full">
      {THEME_MODES.map((mode) => (
        <label
          key={mode}
          className="group relative flex flex-col gap-1.5 text-center text-muted-foreground text-xs transition-colors duration-hover hover:text-foreground has-checked:font-medium has-checked:text-foreground"
        >
          <span className="relative h-18 overflow-hidden rounded-xl border group-has-focus-visible:focus-ring group-has-checked:border-primary group-has-checked:shadow-[0_0_0_1px_var(--primary)] md:w-28">
            <ClientPicture palette={mode === "dark" ? DARK : LIGHT} />
            {mode === "system" && (
              <span className="absolute inset-0 [clip-path:polygon(100%_0,100%_100%,0_100%)]">
                <ClientPicture palette={DARK} />
              </span>
            )}
          </span>
          {t(THEME_NAMES[mode])}
          {/* Over everything, so that it is the input itself that tells where it was pressed. */}
          <input
            type="radio"
            name={name}
            checked={mode === current}
            onChange={(event) => choose(mode, event)}
            className="absolute inset-0 cursor-pointer opacity-0"
          />
        </label>
      ))}
    </div>
  );
}

/**
 * Fill colours by role: canvas lies behind everything, card fills the list and one bubble, own the
 * other bubble, line the bars and squares, ink the round mark.
 */
interface Palette {
  canvas: string;
  card: string;
  line: string;
  own: string;
  ink: string;
}

// Both themes are shown whichever is on, so these can't follow it.
const LIGHT: Palette = {
  canvas: "#f1f4f6",
  card: "#ffffff",
  line: "#d3dadf",
  own: "#bcd9e6",
  ink: "#006a8c",
};
const DARK: Palette = { canvas: "#10161a", card: "#20282e", line: "#3b474f", own: "#1c3d4b", ink: "#74c3e5" };

/**
 * Drawn on a field of 112 by 72 and scaled to cover its frame, so a frame of other proportions
 * crops the edges and leaves no gaps. For the system mode two of these lie on each other, the dark
 * one cut to the lower right triangle. It is hidden from screen readers, as the label has the
 * name.
 */
function ClientPicture({ palette: { canvas, card, line, own, ink } }: { palette: Palette }) {
  return (
    <svg aria-hidden viewBox="0 0 112 72" preserveAspectRatio="xMidYMid slice" className="size-full">
      <rect width="112" height="72" fill={canvas} />
      <circle cx="9" cy="11" r="4" fill={ink} />
      <rect x="5" y="21" width="8" height="8" rx="2.5" fill={line} />
      <rect x="5" y="33" width="8" height="8" rx="2.5" fill={line} />
      <rect x="19" y="6" width="30" height="60" rx="4" fill={card} />
      <rect x="23" y="12" width="22" height="3" rx="1.5" fill={line} />
      <rect x="23" y="20" width="16" height="3" rx="1.5" fill={line} />
      <rect x="23" y="28" width="20" height="3" rx="1.5" fill={line} />
      <rect x="56" y="22" width="34" height="13" rx="5" fill={card} />
      <rect x="70" y="40" width="36" height="13" rx="5" fill={own} />
    </svg>
  );
}
