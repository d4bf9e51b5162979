import type { LucideIcon } from "lucide-react";
import {
  CONTEXT_MENU_ITEM_ICON,
  CONTEXT_MENU_ITEM_LAYOUT,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuSub,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
} from "@/shared/ui/ContextMenu";
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from "@/shared/ui/DropdownMenu";
import type { AppMenuEntry, AppMenuItem } from "./menuEntries";

const CONTEXT_MENU = {
  Item: ContextMenuItem,
  Separator: ContextMenuSeparator,
  Sub: ContextMenuSub,
  SubTrigger: ContextMenuSubTrigger,
  SubContent: ContextMenuSubContent,
};
const DROPDOWN_MENU = {
  Item: DropdownMenuItem,
  Separator: DropdownMenuSeparator,
  Sub: DropdownMenuSub,
  SubTrigger: DropdownMenuSubTrigger,
  SubContent: DropdownMenuSubContent,
};

type Family = typeof CONTEXT_MENU | typeof DROPDOWN_MENU;

interface EntriesProps {
  entries: readonly AppMenuEntry[];
}

/** For the menu of a right click or a long press. */
export const ContextMenuEntries = ({ entries }: EntriesProps) => (
  <Entries entries={entries} family={CONTEXT_MENU} />
);

/** For the menu of a button. */
export const DropdownMenuEntries = ({ entries }: EntriesProps) => (
  <Entries entries={entries} family={DROPDOWN_MENU} />
);

const ITEM_CLASS = `${CONTEXT_MENU_ITEM_LAYOUT} ${CONTEXT_MENU_ITEM_ICON}`;

const Entries = ({ entries, family }: EntriesProps & { family: Family }) =>
  entries.map((entry) => <Entry key={entry.id} entry={entry} family={family} />);

function Entry({ entry, family }: { entry: AppMenuEntry; family: Family }) {
  const { Separator, Sub, SubTrigger, SubContent } = family;
  switch (entry.kind) {
    case "item":
      return <Item item={entry} family={family} />;
    case "separator":
      return <Separator />;
    case "note":
      return <p className="max-w-64 px-2 py-1 text-muted-foreground text-xs">{entry.text}</p>;
    case "submenu":
      return (
        <Sub>
          <SubTrigger className={ITEM_CLASS}>
            <Label {...entry} />
          </SubTrigger>
          <SubContent>
            {entry.entries.map((item) => (
              <Item key={item.id} item={item} family={family} />
            ))}
          </SubContent>
        </Sub>
      );
  }
}

const Item = ({ item, family }: { item: AppMenuItem; family: Family }) => (
  <family.Item
    className={ITEM_CLASS}
    disabled={item.disabled}
    variant={item.destructive ? "destructive" : "default"}
    onClick={item.onSelect}
  >
    <Label {...item} />
  </family.Item>
);

const Label = ({ Icon, label }: { Icon: LucideIcon; label: string }) => (
  <>
    <Icon aria-hidden />
    {label}
  </>
);
