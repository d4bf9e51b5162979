import { type LucideIcon, Mail, MessageCircle, MessageSquareText, Plug, Send } from "lucide-react";
import { channelKindStyle } from "@/entities/channels/kindStyle";
import { ACCENT_COLORS } from "@/shared/ui/accents";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const ICONS: Partial<Record<string, LucideIcon>> = {
  "Telegram Bot": Send,
  Telegram: Send,
  WhatsApp: MessageCircle,
  MAX: MessageCircle,
  Почта: Mail,
  SMS: MessageSquareText,
  Viber: MessageCircle,
  Signal: MessageCircle,
};

interface ChannelKindMarkProps {
  kindId: string;
  name: string;
  className?: string;
}

/** The sign by which a kind of channel is known. */
export function ChannelKindMark({ kindId, name, className }: ChannelKindMarkProps) {
  const { accent, label } = channelKindStyle(kindId, name);
  const Icon = ICONS[label] ?? Plug;
  const color = ACCENT_COLORS[accent];
  return (
    <span
      aria-hidden
      style={{ background: `color-mix(in srgb, ${color} 16%, transparent)` }}
      className={mergeClassNames("flex size-10 shrink-0 items-center justify-center rounded-xl", className)}
    >
      <Icon
        className="size-1/2 dark:brightness-150"
        // Deep enough on white, and not too deep on black.
        style={{ color }}
      />
    </span>
  );
}
