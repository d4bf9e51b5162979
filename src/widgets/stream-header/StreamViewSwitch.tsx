import { AlignLeft, SquareKanban, Table2 } from "lucide-react";
import type { StreamPageView } from "@/entities/streams/boardPreferences";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useStreamView } from "./useStreamView";

const VIEWS = [
  { view: "table", label: "Список", icon: Table2 },
  { view: "kanban", label: "Канбан", icon: SquareKanban },
  { view: "description", label: "Описание", icon: AlignLeft },
] as const satisfies { view: StreamPageView; label: string; icon: unknown }[];

/** Each page has a switch of its own: the one that comes takes over the focus of the one that was pressed. */
let isFocusHandedOver = false;
function takeOverFocus(button: HTMLButtonElement | null): void {
  if (!button || !isFocusHandedOver) return;
  isFocusHandedOver = false;
  button.focus();
}

interface StreamViewSwitchProps {
  teamId: string;
  streamId: string;
  hasLabels: boolean;
}

/** Which of a stream's pages is shown. */
export function StreamViewSwitch({ teamId, streamId, hasLabels }: StreamViewSwitchProps) {
  const { t } = useI18n();
  const { shownView, showView } = useStreamView(teamId, streamId);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this shows another page
    <div
      role="group"
      aria-label={t("Вид")}
      className="flex h-9 shrink-0 items-center rounded-full bg-accent p-0.5"
    >
      {VIEWS.map(({ view, label, icon: Icon }) => {
        const isShown = view === shownView;
        return (
          <button
            key={view}
            ref={isShown ? takeOverFocus : undefined}
            type="button"
            title={t(label)}
            aria-label={t(label)}
            aria-pressed={isShown}
            onClick={() => {
              isFocusHandedOver = !isShown;
              showView(view);
            }}
            className={mergeClassNames(
              "flex h-8 min-w-9 items-center justify-center gap-1.5 rounded-full font-medium text-muted-foreground text-ui outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring",
              hasLabels && "px-3",
              isShown && "bg-card text-foreground shadow-xs dark:bg-accent-strong",
            )}
          >
            <Icon aria-hidden className="size-[18px]" />
            {hasLabels && t(label)}
          </button>
        );
      })}
    </div>
  );
}
