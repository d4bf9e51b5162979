/*
 * Lays out a page as a scrolling column of limited width. Inside the settings shell it renders the
 * column alone; outside it adds a header with the title, the way back and the Escape hint, and
 * lets Escape lead to the same path as the back button.
 */
import { type ReactNode, useState } from "react";
import { useEscapeTo } from "@/shared/lib/hotkeys/useEscapeTo";
import { mergeClassNames } from "../mergeClassNames";
import { BackHeading } from "./BackHeading";
import { EscapeHint } from "./EscapeHint";
import { useInSettingsShell } from "./settingsShell";

interface SettingsPageFrameProps {
  title: string;
  backTo: string;
  backLabel: string;
  /** What follows "Esc", such as "to the wallet". */
  escapeLabel: string;
  children: ReactNode;
}

/** The column of a page beside the settings. Where these have no frame it brings its own header and way back. */
export function SettingsPageFrame({ escapeLabel, children, ...heading }: SettingsPageFrameProps) {
  // Decides on the header and the Escape key together, so the hint is shown just where this page
  // asks for the key.
  const isAlone = !useInSettingsShell();
  // Turns the column's top border visible once the content has moved under it. The border is there
  // from the start, only transparent, so nothing shifts by a pixel.
  const [isScrolled, setIsScrolled] = useState(false);
  // Called in both cases, as hooks must be; the flag carries the condition.
  useEscapeTo(heading.backTo, isAlone);

  return (
    <div className="flex h-full min-h-0 flex-1 flex-col">
      {isAlone && (
        <header className="relative flex h-header shrink-0 items-center px-3 md:px-6">
          <div className="mx-auto flex w-full max-w-190 items-center gap-3">
            <BackHeading {...heading} />
          </div>
          <EscapeHint>{escapeLabel}</EscapeHint>
        </header>
      )}
      <div
        onScroll={({ currentTarget }) => setIsScrolled(currentTarget.scrollTop > 0)}
        className={mergeClassNames(
          "min-h-0 flex-1 overflow-y-auto border-t px-3 pb-24 transition-colors duration-hover md:px-6 md:pb-16",
          !isScrolled && "border-transparent",
        )}
      >
        <div className="mx-auto flex w-full max-w-190 flex-col gap-3">{children}</div>
      </div>
    </div>
  );
}
