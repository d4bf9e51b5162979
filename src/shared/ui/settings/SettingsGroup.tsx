/*
 * Renders a titled block of settings whose look depends on where it stands. The contexts of the
 * settings shell tell it whether it is inside the shell or one of its sections, and which title is
 * shown above. From these it decides on the title's line, the size of the title, and whether the
 * block draws a card of its own.
 */
import type { ReactNode } from "react";
import { mergeClassNames } from "../mergeClassNames";
import {
  useInSettingsShell,
  useSettingsSectionTitle,
  useSettingsShellLayout,
  useSettingsShellTitle,
} from "./settingsShell";

interface SettingsGroupProps {
  title?: string;
  note?: ReactNode;
  /** Stands at the end of the title's line. */
  aside?: ReactNode;
  className?: string;
  "aria-label"?: string;
  children?: ReactNode;
}

/** Settings that belong together. A title that stands above it already is not said twice. */
export function SettingsGroup({
  title,
  note,
  aside,
  className,
  "aria-label": ariaLabel = title,
  children,
}: SettingsGroupProps) {
  const isInShell = useInSettingsShell();
  const layout = useSettingsShellLayout();
  const shellTitle = useSettingsShellTitle();
  const sectionTitle = useSettingsSectionTitle();
  // Inside a section the rows get no background, border or dividers from the group.
  const isInSection = sectionTitle !== null;
  // The nearest title counts: in a section "Sound" under the header "General", a group "Sound" is
  // a repeat, but a group "General" is not.
  const isRepeated = isInShell && title !== undefined && title === (sectionTitle ?? shellTitle);
  // A repeated title loses its whole line only in a section or in the "page" layout. Otherwise the
  // line stays with the title invisible, which keeps its height and holds the `aside` at the end.
  const isHeadless = isRepeated && !aside && (isInSection || layout === "page");

  return (
    <section aria-label={ariaLabel} className={mergeClassNames("flex flex-col gap-2", className)}>
      {!isHeadless && (title || aside) && (
        <div className="flex min-h-5 items-center justify-between gap-3 px-1">
          <span
            aria-hidden={isRepeated || undefined}
            className={mergeClassNames(
              "min-w-0 truncate",
              isInShell && !isInSection
                ? "font-semibold text-base"
                : "font-medium text-muted-foreground text-xs",
              isRepeated && "invisible",
            )}
          >
            {title}
          </span>
          {aside}
        </div>
      )}
      <div
        className={mergeClassNames(
          "flex flex-col",
          !isInSection && "divide-y overflow-hidden bg-card",
          !isInSection && (isInShell ? "rounded-2xl shadow-card" : "rounded-xl border shadow-xs"),
        )}
      >
        {children}
      </div>
      {note && <p className="px-1 text-muted-foreground text-xs">{note}</p>}
    </section>
  );
}
