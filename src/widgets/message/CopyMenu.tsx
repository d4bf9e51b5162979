import { Copy } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuItem } from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";

export default function CopyMenu({ onCopy, ...place }: MenuPlace & { onCopy: () => void }) {
  const { t } = useI18n();
  return (
    <PlacedMenu {...place}>
      <ContextMenuItem onClick={onCopy}>
        <Copy aria-hidden />
        {t("Копировать текст")}
      </ContextMenuItem>
    </PlacedMenu>
  );
}
