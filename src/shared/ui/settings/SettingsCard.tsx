import type { ComponentProps, ReactNode } from "react";
import { mergeClassNames } from "../mergeClassNames";

/** Holds one section of a long form, or a few short ones. */
export const SettingsCard = ({ className, ...rest }: ComponentProps<"div">) => (
  <div {...rest} className={mergeClassNames("divide-y rounded-2xl bg-card shadow-card", className)} />
);

interface SettingsSectionProps {
  /** Of the element, so that a link can lead to it. */
  id: string;
  title: string;
  subtitle?: string;
  /** Stands beside the title. */
  aside?: ReactNode;
  children?: ReactNode;
}

export function SettingsSection({ id, title, subtitle, aside, children }: SettingsSectionProps) {
  return (
    <section id={id} aria-label={title} className="scroll-mt-2 p-4">
      <div className="flex flex-wrap items-center justify-end gap-x-6 gap-y-2">
        <div className="min-w-48 flex-1">
          <h2 className="font-semibold text-sm">{title}</h2>
          {subtitle && <p className="mt-0.5 text-muted-foreground text-ui">{subtitle}</p>}
        </div>
        {aside}
      </div>
      {children && <div className="mt-3">{children}</div>}
    </section>
  );
}
