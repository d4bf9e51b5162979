import { Avatar } from "@/shared/ui/avatar/Avatar";
import { StreamGlyph } from "@/shared/ui/StreamGlyph";

export function StreamAvatar({ src, name }: { src: string | null | undefined; name: string }) {
  if (src) return <Avatar src={src} name={name} size="sm" />;
  return (
    <span
      data-testid="stream-avatar-glyph"
      className="flex size-7 shrink-0 items-center justify-center rounded-full bg-muted"
    >
      <StreamGlyph className="size-3.5" />
    </span>
  );
}
