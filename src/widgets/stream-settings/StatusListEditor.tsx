import { arrayMove } from "@dnd-kit/sortable";
import { useState } from "react";
import type { StreamStatus } from "@/entities/streams/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Checkbox } from "@/shared/ui/Checkbox";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { SettingsListAddButton, SettingsListRemoveButton } from "@/shared/ui/settings/SettingsList";
import { RowNameField } from "./RowNameField";
import { SortableSettingsList, SortableSettingsRow } from "./SortableSettingsList";

const STATUS_NAME_MAX_LENGTH = 30;

interface StatusListEditorProps {
  statuses: readonly StreamStatus[];
  onChange: (statuses: StreamStatus[]) => void;
}

/** The columns of the stream's board, in their order. */
export function StatusListEditor({ statuses, onChange }: StatusListEditorProps) {
  const { t } = useI18n();
  const [removed, setRemoved] = useState<StreamStatus | null>(null);
  const [addedId, setAddedId] = useState<string | null>(null);
  const indexOf = (id: string) => statuses.findIndex((status) => status.id === id);
  return (
    <>
      <SortableSettingsList
        ids={statuses.map(({ id }) => id)}
        onMove={(id, targetId) => onChange(arrayMove([...statuses], indexOf(id), indexOf(targetId)))}
      >
        {statuses.map((status) => (
          <StatusRowEditor
            key={status.id}
            status={status}
            isAdded={status.id === addedId}
            onUpdate={(changes) =>
              onChange(statuses.map((other) => (other === status ? { ...status, ...changes } : other)))
            }
            onRemove={() => setRemoved(status)}
          />
        ))}
      </SortableSettingsList>
      <SettingsListAddButton
        onClick={() => {
          const id = `status_${Date.now()}`;
          const name = t("Новый статус");
          onChange([...statuses, { id, name, color: "#4CAF50", position: statuses.length, enabled: true }]);
          setAddedId(id);
        }}
      >
        {t("Добавить статус")}
      </SettingsListAddButton>
      <ConfirmDialog
        isOpen={removed !== null}
        title={t("Удалить статус «{{name}}»?", { name: removed?.name })}
        description={t("Чаты с этим статусом потеряют его после сохранения настроек.")}
        onCancel={() => setRemoved(null)}
        onConfirm={() => {
          onChange(statuses.filter(({ id }) => id !== removed?.id));
          setRemoved(null);
        }}
      />
    </>
  );
}

interface StatusRowEditorProps {
  status: StreamStatus;
  isAdded: boolean;
  onUpdate: (changes: Partial<StreamStatus>) => void;
  onRemove: () => void;
}

function StatusRowEditor({ status, isAdded, onUpdate, onRemove }: StatusRowEditorProps) {
  const { t } = useI18n();
  const { id, name, color, enabled, isDoneThreads = false } = status;
  return (
    <SortableSettingsRow
      id={id}
      handleLabel={t("Переместить статус")}
      isDimmed={!enabled}
      className="items-center max-md:flex-wrap"
    >
      <input
        type="color"
        aria-label={t("Цвет статуса")}
        value={/^#[\da-f]{6}$/i.test(color) ? color : "#94a3b8"}
        onChange={({ target }) => onUpdate({ color: target.value })}
        className="size-5 shrink-0 cursor-pointer appearance-none overflow-hidden rounded-full outline-none focus-visible:focus-ring [&::-moz-color-swatch]:border-0 [&::-webkit-color-swatch-wrapper]:p-0 [&::-webkit-color-swatch]:border-0"
      />
      <RowNameField
        value={name}
        placeholder={t("Название статуса")}
        maxLength={STATUS_NAME_MAX_LENGTH}
        isAdded={isAdded}
        onChange={(next) => onUpdate({ name: next })}
      />
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the control */}
      <label className="flex shrink-0 items-center gap-2 text-muted-foreground text-ui max-md:-mt-2 max-md:order-last max-md:h-touch max-md:basis-full max-md:ps-[5.5rem]">
        <Checkbox
          checked={isDoneThreads}
          onCheckedChange={(checked) => onUpdate({ isDoneThreads: checked })}
        />
        {t("Закрывающий")}
      </label>
      <SettingsListRemoveButton label={t("Удалить статус {{name}}", { name })} onClick={onRemove} />
    </SortableSettingsRow>
  );
}
