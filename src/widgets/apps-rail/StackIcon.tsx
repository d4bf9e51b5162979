import type { InstalledAppTile } from "@/features/apps/tiles";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";

const SIZES = {
  rail: {
    box: "size-11 grid-cols-[15px_15px] rounded-xl",
    app: "size-[15px] rounded-[4px]",
    text: "text-[6px]",
  },
  phone: {
    box: "size-14 grid-cols-[19px_19px] rounded-[18px]",
    app: "size-[19px] rounded-sm",
    text: "text-[8px]",
  },
};

interface StackIconProps {
  tiles: readonly InstalledAppTile[];
  size: keyof typeof SIZES;
}

/** The first apps of a stack, in miniature. */
export function StackIcon({ tiles, size }: StackIconProps) {
  const { box, app, text } = SIZES[size];
  return (
    <span className={`${box} grid content-center justify-center gap-1 bg-accent-strong`}>
      {tiles.slice(0, 4).map(({ id, avatarUrl, name }) => (
        <AppAvatar
          key={id}
          appId={id}
          avatarUrl={avatarUrl}
          fallbackName={name}
          className={app}
          iconClassName={text}
        />
      ))}
    </span>
  );
}
