import { SquareKanban, Table2 } from "lucide-react";
import { useMatch, useNavigate } from "react-router";
import { type StreamPageView, useStreamBoardView } from "@/entities/streams/boardPreferences";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { STREAM_SETTINGS_ROUTE, streamPath } from "@/shared/lib/routes/paths";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const VIEWS = [
  { view: "table", label: "Список", icon: Table2 },
  { view: "kanban", label: "Канбан", icon: SquareKanban },
] as const satisfies { view: StreamPageView; label: string; icon: unknown }[];

/** Each page has a switch of its own: the one that comes takes over the focus of the one that was pressed. */
let isFocusHandedOver = false;
function takeOverFocus(button: HTMLButtonElement | null): void {
  if (!button || !isFocusHandedOver) return;
  isFocusHandedOver = false;
  button.focus();
}

/** Which of a stream's pages is shown. The names show where there is room. */
export function StreamViewSwitch({ teamId, streamId }: { teamId: string; streamId: string }) {
  const { t } = useI18n();
  const { view: stored, setView } = useStreamBoardView(teamId, streamId);
  const navigate = useNavigate();
  const isInSettings = useMatch(STREAM_SETTINGS_ROUTE) !== null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this shows another page
    <div
      role="group"
      aria-label={t("Вид")}
      className="flex h-9 shrink-0 items-center rounded-full bg-accent p-0.5"
    >
      {VIEWS.map(({ view, label, icon: Icon }) => {
        const isShown = !isInSettings && (view === "kanban") === (stored === "kanban");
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
              setView(view);
              if (isInSettings) void navigate(streamPath(teamId, streamId));
            }}
            className={mergeClassNames(
              "flex h-8 min-w-9 items-center justify-center gap-1.5 rounded-full font-medium text-muted-foreground text-ui outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring @4xl:px-3",
              isShown && "bg-card text-foreground shadow-xs dark:bg-accent-strong",
            )}
          >
            <Icon aria-hidden className="size-[18px]" />
            <span className="@max-4xl:hidden">{t(label)}</span>
          </button>
        );
      })}
    </div>
  );
}
