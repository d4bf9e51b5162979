import { usePersonalUnreadTotal } from "@/entities/personal-chats/queries";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";

/** Stands on the button that leads to the personal space. */
export default function PersonalUnreadBadge() {
  return (
    <UnreadBadge
      count={usePersonalUnreadTotal()}
      className="absolute start-3 -top-3 rounded-full ring-2 ring-background"
    />
  );
}
