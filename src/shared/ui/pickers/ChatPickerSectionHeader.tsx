import type { LucideIcon } from "lucide-react";
import { mergeClassNames } from "../mergeClassNames";

interface ChatPickerSectionHeaderProps {
  icon: LucideIcon;
  title: string;
  count?: number;
  accent?: boolean;
}

export function ChatPickerSectionHeader({
  icon: Icon,
  title,
  count = 0,
  accent = false,
}: ChatPickerSectionHeaderProps) {
  return (
    <div
      className={mergeClassNames(
        "flex items-center gap-1.5 px-3 pt-2 pb-1 font-medium text-xs",
        accent ? "text-primary" : "text-muted-foreground",
      )}
    >
      <Icon aria-hidden className="size-3.5" />
      <span className="truncate">{title}</span>
      {count > 0 && <span className="text-faint-foreground">{count}</span>}
    </div>
  );
}
