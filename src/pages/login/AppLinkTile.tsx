import { Download, ExternalLink } from "lucide-react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppLinkAnchor, TILE_CLASS } from "./AppLinkContent";
import { AppLinkQrTile } from "./AppLinkQrTile";
import type { AppLink } from "./appLinks";

interface AppLinkTileProps {
  link: AppLink;
  isTouch: boolean;
  /** Where the QR code opens. */
  qrSide: "left" | "right";
}

export function AppLinkTile({ link, isTouch, qrSide }: AppLinkTileProps) {
  if (!link.isDirect && !isTouch) return <AppLinkQrTile link={link} side={qrSide} />;
  return (
    <div className={mergeClassNames(TILE_CLASS, "has-focus-visible:focus-field")}>
      <AppLinkAnchor link={link} trailIcon={link.isDirect ? Download : ExternalLink} />
    </div>
  );
}
