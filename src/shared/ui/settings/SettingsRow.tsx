/*
 * Renders one line of settings: a label with an optional text below it, then a value, a control
 * and an arrow. With `onClick` the whole line is a button, without it a plain block, and both
 * share their classes and content. Within a section the line has narrower padding and rounded
 * corners, since no card surrounds it there.
 */
import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { mergeClassNames } from "../mergeClassNames";
import { useSettingsSectionTitle } from "./settingsShell";

interface SettingsRowProps {
  /** As a text it is also the name under which the search of the settings finds the row. */
  label: ReactNode;
  sub?: ReactNode;
  /**
   * Left out only when null or undefined, so a 0 is shown.
   */
  value?: ReactNode;
  control?: ReactNode;
  onClick?: () => void;
  /**
   * Has an effect only together with `onClick`.
   */
  chevron?: boolean;
  /** "start": on narrow screens the control stands under the label. */
  align?: "center" | "start";
  className?: string;
}

export function SettingsRow({
  label,
  sub,
  value,
  control,
  onClick,
  chevron = true,
  align = "center",
  className,
}: SettingsRowProps) {
  const isInSection = useSettingsSectionTitle() !== null;
  // `flashSettingsRow` looks for this attribute and compares it with the whole label, so changing
  // a label's text changes what finds the row. A label that is not a string leaves the attribute
  // out, and the row cannot be found that way.
  const shared = {
    "data-settings-row": typeof label === "string" ? label : undefined,
    className: mergeClassNames(
      "flex min-h-12 w-full min-w-0 gap-x-4 gap-y-2 py-2 text-start text-sm",
      isInSection ? "rounded-lg px-1" : "px-4",
      align === "center" ? "items-center" : "items-start py-3 max-lg:flex-col",
      onClick &&
        "outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-field active:bg-accent-strong",
      className,
    ),
  };
  const content = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block md:truncate">{label}</span>
        {sub && <span className="block text-muted-foreground text-xs">{sub}</span>}
      </span>
      {value !== undefined && value !== null && (
        <span className="max-w-2/5 shrink-0 text-end text-muted-foreground tabular-nums">{value}</span>
      )}
      {control && (
        <span className={mergeClassNames("flex shrink-0", align === "start" && "max-lg:w-full")}>
          {control}
        </span>
      )}
      {onClick && chevron && <ChevronRight aria-hidden className="size-4 text-muted-foreground" />}
    </>
  );
  // A real button brings focus and the Enter and Space keys with it.
  return onClick ? (
    <button type="button" onClick={onClick} {...shared}>
      {content}
    </button>
  ) : (
    <div {...shared}>{content}</div>
  );
}
