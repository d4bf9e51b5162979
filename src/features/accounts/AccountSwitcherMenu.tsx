import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import { AccountSwitcherMenuItems } from "./AccountSwitcherMenuItems";

export default function AccountSwitcherMenu(place: MenuPlace) {
  return (
    <PlacedMenu {...place} className="w-60">
      <AccountSwitcherMenuItems />
    </PlacedMenu>
  );
}
