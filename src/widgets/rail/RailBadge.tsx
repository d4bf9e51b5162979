import { UnreadBadge } from "@/widgets/lists/UnreadBadge";

/** On the corner of a tile of the rail. */
export function RailBadge({ count }: { count: number }) {
  return (
    <UnreadBadge count={count} className="absolute -top-2 -right-2 rounded-full ring-2 ring-background" />
  );
}
