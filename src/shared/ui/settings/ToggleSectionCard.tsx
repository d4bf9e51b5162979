import type { ReactNode } from "react";
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from "../Card";
import { Switch } from "../Switch";

interface ToggleSectionCardProps {
  /** Of the element, so that a link can lead to it. */
  id: string;
  title: string;
  subtitle?: string;
  /** Switches the whole block; while it is off there is nothing to set. */
  toggle?: { checked: boolean; disabled?: boolean; onCheckedChange: (checked: boolean) => void };
  children?: ReactNode;
}

/** One block of a long form of settings. */
export function ToggleSectionCard({ id, title, subtitle, toggle, children }: ToggleSectionCardProps) {
  return (
    <Card id={id} role="region" aria-label={title}>
      <CardHeader className="flex-row items-center justify-between gap-4">
        <div className="flex min-w-0 flex-col gap-1">
          <CardTitle>{title}</CardTitle>
          {subtitle && <CardDescription>{subtitle}</CardDescription>}
        </div>
        {toggle && <Switch aria-label={title} {...toggle} />}
      </CardHeader>
      {toggle?.checked !== false && <CardContent>{children}</CardContent>}
    </Card>
  );
}
