import { Plus } from "lucide-react";
import { Suspense } from "react";
import { useFoldersAvailable } from "@/entities/folders/queries";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";

const CreateOptionList = lazyAfterStart(() => import("./CreateOptionList"));

export function SidebarCreateMenu({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const hasFolders = useFoldersAvailable(teamId);
  const { menu, openAt } = useMenuPlace();
  return (
    <>
      <TooltipIconButton
        ref={useOnboardingAnchorRef("create-button")}
        tooltip={t("Добавить")}
        aria-haspopup="menu"
        aria-expanded={menu?.isOpen ?? false}
        onClick={({ currentTarget }) => openAt(currentTarget)}
        className="size-9 rounded-full text-muted-foreground hover:text-foreground max-md:size-touch max-md:text-primary"
      >
        <Plus aria-hidden className="size-5" />
      </TooltipIconButton>
      {menu && (
        <Suspense>
          <CreateOptionList {...menu} teamId={teamId} hasFolders={hasFolders} />
        </Suspense>
      )}
    </>
  );
}
