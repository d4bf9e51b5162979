import { useRef } from "react";
import { STACK_NAME_MAX_LENGTH } from "@/entities/apps-layout/model";
import { stackDisplayName } from "@/entities/apps-layout/useRailLayout";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Input } from "@/shared/ui/Input";

/** A menu that has led to the field must not take the focus back from it. */
export const nameFieldIn = (panel: HTMLElement | null) => panel?.querySelector("input");

interface StackTitleEditorProps {
  name: string;
  /** Null: it keeps its name. */
  onDone(name: string | null): void;
}

export function StackTitleEditor({ name, onDone }: StackTitleEditorProps) {
  const { t } = useI18n();
  // The field is also left when it goes.
  const isDone = useRef(false);
  const finish = (next: string | null) => {
    if (isDone.current) return;
    isDone.current = true;
    onDone(next);
  };
  return (
    <Input
      autoFocus
      defaultValue={name}
      maxLength={STACK_NAME_MAX_LENGTH}
      placeholder={stackDisplayName("")}
      aria-label={t("Название стопки")}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onBlur={({ currentTarget }) => finish(currentTarget.value)}
      onKeyDown={({ key, currentTarget, nativeEvent }) => {
        if (nativeEvent.isComposing) return;
        if (key === "Enter") finish(currentTarget.value);
        if (key === "Escape") finish(null);
      }}
      className="flex-1 font-semibold"
    />
  );
}
