/*
 * Lays out an app's avatar, name, subtitle and short description for the cards in a chat. It is
 * built of spans because the market card puts it inside a button, where block elements such as div
 * aren't valid.
 */
import { appSummary } from "@/features/apps/appSummary";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface AppCardHeadProps {
  appId: string;
  avatarUrl?: string | null;
  name: string;
  subtitle: string;
  /**
   * Null, undefined and an empty string all leave the line out; anything else goes through
   * `appSummary` first.
   */
  description?: string | null;
  /** Of the description. */
  descriptionClassName: string;
}

/** What an app is, in a card that stands for it in a chat. */
export const AppCardHead = ({
  appId,
  avatarUrl,
  name,
  subtitle,
  description,
  descriptionClassName,
}: AppCardHeadProps) => (
  <span className="flex gap-3">
    <AppAvatar appId={appId} avatarUrl={avatarUrl} fallbackName={name} className="size-11 rounded-xl" />
    <span className="min-w-0">
      <span className="block truncate font-semibold text-sm">{name}</span>
      <span className="block truncate text-muted-foreground text-xs">{subtitle}</span>
      {description && (
        <span className={mergeClassNames("mt-1 text-muted-foreground text-ui", descriptionClassName)}>
          {appSummary({ description })}
        </span>
      )}
    </span>
  </span>
);
