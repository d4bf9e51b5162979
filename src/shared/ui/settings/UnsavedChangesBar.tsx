/*
 * Shows a fixed bar with a notice and the buttons to save or cancel. It keeps no state: the caller
 * mounts it while there are changes and reports the progress of saving. The classes center it in
 * the window, and a `style` with another `left` moves that center, as the bar is shifted back by
 * half its own width.
 */
import type { CSSProperties } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";

interface UnsavedChangesBarProps {
  onSave(): void;
  /**
   * Without it there is no cancel button.
   */
  onCancel?(): void;
  /** Puts it over the middle of its form. */
  style?: CSSProperties;
  /**
   * Blocks both buttons, whatever the two flags below say, so a second save cannot start from here
   * meanwhile; it also changes the text of the save button.
   */
  isSaving?: boolean;
  disableSave?: boolean;
  disableCancel?: boolean;
}

/** Floats over a form that was changed. */
export function UnsavedChangesBar({
  onSave,
  onCancel,
  style,
  isSaving = false,
  disableSave = false,
  disableCancel = false,
}: UnsavedChangesBarProps) {
  const { t } = useI18n();
  return (
    <section
      aria-label={t("Сохранить изменения")}
      style={style}
      className="fixed bottom-[max(1.25rem,env(safe-area-inset-bottom))] left-1/2 z-floating flex w-full max-w-[min(820px,calc(100vw-48px))] -translate-x-1/2 flex-col items-stretch gap-3 rounded-2xl border bg-popover p-3 shadow-popover transition duration-spring ease-spring md:flex-row md:items-center starting:translate-y-5 starting:opacity-0"
    >
      <p className="min-w-0 flex-1 px-1 font-medium text-sm">{t("Есть несохраненные изменения")}</p>
      <div className="flex justify-end gap-2">
        {onCancel && (
          <Button variant="ghost" disabled={isSaving || disableCancel} onClick={onCancel}>
            {t("Отменить")}
          </Button>
        )}
        <Button disabled={isSaving || disableSave} aria-busy={isSaving} onClick={onSave}>
          {isSaving ? t("Сохранение...") : t("Сохранить")}
        </Button>
      </div>
    </section>
  );
}
