import { type LucideIcon, Mail, MessageCircle, MessageSquareText, Plug, Send } from "lucide-react";
import { channelKindStyle } from "@/entities/channels/kindStyle";
import { KindMark } from "@/shared/ui/KindMark";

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
  return <KindMark icon={ICONS[label] ?? Plug} accent={accent} className={className} />;
}
