import { Plus } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { SidebarRetryRow } from "@/widgets/sidebar/SidebarRetryRow";
import type { CreateAction } from "./useCreateActions";

interface SidebarSectionProps {
  title: string;
  /** Without it the viewer can add nothing. */
  add?: CreateAction;
  /** The last load failed; what was there before stays. */
  isError: boolean;
  refetch(): unknown;
  isEmpty: boolean;
  children: ReactNode;
}

/** One kind of things in the sidebar, which fails and recovers by itself. */
export function SidebarSection({ title, add, isError, refetch, isEmpty, children }: SidebarSectionProps) {
  const { t } = useI18n();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for the fields of a form
    <div role="group" aria-label={title} className="flex flex-col gap-0.5">
      <div className="flex h-7 items-center justify-between ps-2 max-md:h-touch">
        <h2 className="font-semibold text-muted-foreground text-xs">{title}</h2>
        {add && (
          <TooltipIconButton
            tooltip={add.label}
            size="icon-xs"
            className="text-muted-foreground hover:text-foreground max-md:size-touch"
            onClick={add.run}
          >
            <Plus aria-hidden />
          </TooltipIconButton>
        )}
      </div>
      {isError && (
        <SidebarRetryRow
          label={isEmpty ? t("Не удалось загрузить") : t("Не удалось обновить")}
          onRetry={() => void refetch()}
        />
      )}
      {children}
    </div>
  );
}
