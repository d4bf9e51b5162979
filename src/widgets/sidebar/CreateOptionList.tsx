import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuItem } from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import type { CreateOption } from "./SidebarCreateMenu";

export default function CreateOptionList({ options, ...place }: MenuPlace & { options: CreateOption[] }) {
  const { t } = useI18n();
  return (
    <PlacedMenu {...place} sideOffset={6} className="min-w-50">
      {options.map(({ title, Icon, onSelect }) => (
        <ContextMenuItem key={title} onClick={onSelect}>
          <Icon aria-hidden />
          {t(title)}
        </ContextMenuItem>
      ))}
    </PlacedMenu>
  );
}
