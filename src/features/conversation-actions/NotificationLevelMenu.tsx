import { Bell, BellOff } from "lucide-react";
import { type ReactNode, useState } from "react";
import { PushPermissionDot } from "@/features/web-push/PushPermissionDot";
import { PushPermissionNotice } from "@/features/web-push/PushPermissionNotice";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { NotificationModeRadioGroup } from "./NotificationModeRadioGroup";
import type { NotificationChoice, NotificationOption } from "./notificationLevels";

interface NotificationLevelMenuProps {
  options: readonly NotificationOption[];
  /** Null when none of them is chosen. */
  value: NotificationChoice | null;
  onSelect(value: NotificationChoice): void;
  ariaLabel: string;
  /** What holds without a choice of one's own; the bell tells when another was made. */
  inheritValue?: NotificationChoice;
  disabled?: boolean;
  /** Says how long the place keeps silent. */
  mutedTitle?: string;
  triggerClassName?: string;
  children?: ReactNode;
}

/** The bell of a chat, and behind it which of the messages ring it. */
export function NotificationLevelMenu({
  options,
  value,
  onSelect,
  ariaLabel,
  inheritValue,
  disabled,
  mutedTitle,
  triggerClassName,
  children,
}: NotificationLevelMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const isOwnChoice = inheritValue !== undefined && value !== inheritValue;
  const chosen = options.find((option) => option.value === value);
  const Icon = mutedTitle ? BellOff : (isOwnChoice && chosen?.Icon) || Bell;
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        render={
          <TooltipIconButton
            tooltip={mutedTitle ?? ariaLabel}
            aria-label={mutedTitle ? `${ariaLabel}: ${mutedTitle}` : ariaLabel}
            className={mergeClassNames(
              "relative text-muted-foreground",
              triggerClassName,
              isOwnChoice && "bg-primary-soft text-primary hover:bg-primary-soft",
              mutedTitle &&
                "bg-muted text-muted-foreground hover:bg-accent-strong data-popup-open:bg-accent-strong",
            )}
          />
        }
      >
        <Icon aria-hidden />
        <PushPermissionDot />
      </PopoverTrigger>
      <PopoverContent align="end" sideOffset={8} aria-label={ariaLabel} className="gap-1.5 p-1.5">
        <NotificationModeRadioGroup
          options={options}
          value={value}
          ariaLabel={ariaLabel}
          disabled={disabled}
          onSelect={(choice) => {
            setOpen(false);
            onSelect(choice);
          }}
        />
        {children && <div className="border-t pt-1.5">{children}</div>}
        <PushPermissionNotice />
      </PopoverContent>
    </Popover>
  );
}
