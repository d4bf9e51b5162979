import type { ComponentProps, ReactNode } from "react";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";

interface DetailsSectionProps extends ComponentProps<typeof PanelSectionHeader> {
  children: ReactNode;
}

export const DetailsSection = ({ children, ...header }: DetailsSectionProps) => (
  <section aria-label={header.title} className="border-t px-5 py-3.5">
    <PanelSectionHeader {...header} />
    {children}
  </section>
);
