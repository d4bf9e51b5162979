import { Bot, UserRoundX } from "lucide-react";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { Choice } from "./choices";

const SIZES = {
  xs: { app: "size-5 rounded-sm", initials: "text-[9px]", agent: "size-5", icon: "size-3" },
  sm: { app: "size-7 rounded-md", initials: "text-tiny", agent: "size-7", icon: "size-4" },
  md: { app: "size-8 rounded-lg", initials: "text-tiny", agent: "size-8", icon: "size-4" },
};

/** The largest tells who is online. */
export function ChoiceAvatar({ choice, size }: { choice: Choice; size: keyof typeof SIZES }) {
  const { kind, id, appId = id, name, avatarUrl } = choice;
  const classes = SIZES[size];
  if (kind === "bot") {
    return (
      <AppAvatar
        appId={appId}
        avatarUrl={avatarUrl}
        fallbackName={name}
        className={classes.app}
        iconClassName={classes.initials}
      />
    );
  }
  if (kind === "agent" || kind === "nobody") {
    const Icon = kind === "agent" ? Bot : UserRoundX;
    return (
      <span
        className={mergeClassNames(
          "flex shrink-0 items-center justify-center rounded-full",
          kind === "agent" ? "bg-primary-soft text-primary" : "bg-muted text-muted-foreground",
          classes.agent,
        )}
      >
        <Icon aria-hidden className={classes.icon} />
      </span>
    );
  }
  if (kind === "user" && size === "md") {
    return <PresenceAvatar userId={id} name={name} avatarUrl={avatarUrl} />;
  }
  return <Avatar name={name} src={avatarUrl} size={size} />;
}
