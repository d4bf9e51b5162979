import { DropdownMenuItem } from "@/shared/ui/DropdownMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import type { MenuEntry } from "./ChatActionsMenu";

export default function ActionsMenu({ entries, ...place }: MenuPlace & { entries: MenuEntry[] }) {
  return (
    <PlacedMenu {...place} align="end" sideOffset={6}>
      {entries.map(({ text, icon: Icon, onSelect, isDestructive, isBusy, refusal }) => (
        <DropdownMenuItem
          key={text}
          variant={isDestructive ? "destructive" : "default"}
          disabled={isBusy}
          aria-disabled={refusal ? true : undefined}
          title={refusal}
          closeOnClick={!refusal}
          onClick={refusal ? undefined : onSelect}
          className="aria-disabled:opacity-45"
        >
          <Icon aria-hidden />
          {text}
        </DropdownMenuItem>
      ))}
    </PlacedMenu>
  );
}
