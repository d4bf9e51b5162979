import { UsersRound } from "lucide-react";
import type { ForwardTarget } from "@/features/forward/forwardTargets";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const SIZES = { xs: "size-5", md: "size-8" };

export function StreamAvatar({ size = "md" }: { size?: keyof typeof SIZES }) {
  return (
    <span
      className={mergeClassNames(
        "flex shrink-0 items-center justify-center rounded-full bg-accent text-muted-foreground",
        SIZES[size],
      )}
    >
      <UsersRound aria-hidden className="size-[45%]" />
    </span>
  );
}

export function ForwardTargetAvatar({
  target,
  size = "md",
}: {
  target: ForwardTarget;
  size?: keyof typeof SIZES;
}) {
  if (target.kind !== "chat") return <StreamAvatar size={size} />;
  return <Avatar name={target.title} src={target.avatarUrl} size={size} />;
}
