import type { Menu } from "@base-ui/react/menu";

/** Props of a kit part whose class list is a plain text, so that a wrapper can merge its own into it. */
export type KitProps<Props> = Omit<Props, "className"> & { className?: string | undefined };

export type Placement = Pick<
  Menu.Positioner.Props,
  | "anchor"
  | "side"
  | "align"
  | "sideOffset"
  | "alignOffset"
  | "positionMethod"
  | "collisionBoundary"
  | "collisionPadding"
  | "collisionAvoidance"
  | "sticky"
  | "arrowPadding"
  | "disableAnchorTracking"
>;

/** Parts what a popup's positioner takes from what goes to the popup element. */
export function splitPlacement<Props extends Placement>(props: Props) {
  const {
    anchor,
    side,
    align,
    sideOffset,
    alignOffset,
    positionMethod,
    collisionBoundary,
    collisionPadding,
    collisionAvoidance,
    sticky,
    arrowPadding,
    disableAnchorTracking,
    ...popup
  } = props;
  const placement: Placement = {
    anchor,
    side,
    align,
    sideOffset,
    alignOffset,
    positionMethod,
    collisionBoundary,
    collisionPadding,
    collisionAvoidance,
    sticky,
    arrowPadding,
    disableAnchorTracking,
  };
  return { placement, popup };
}
