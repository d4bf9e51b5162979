import { useState } from "react";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { isStartDateField } from "@/entities/streams/startDateField";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { SettingsListAddButton } from "@/shared/ui/settings/SettingsList";
import { CustomFieldRowEditor } from "./CustomFieldRowEditor";
import { reorderVisibleFields } from "./reorderVisibleFields";
import { SortableSettingsList } from "./SortableSettingsList";

interface CustomFieldListEditorProps {
  fields: readonly CustomFieldDefinition[];
  onChange: (fields: CustomFieldDefinition[]) => void;
}

/** What the stream asks of its chats. The date that every stream has isn't shown. */
export function CustomFieldListEditor({ fields, onChange }: CustomFieldListEditorProps) {
  const { t } = useI18n();
  const [removed, setRemoved] = useState<CustomFieldDefinition | null>(null);
  const [addedId, setAddedId] = useState<string | null>(null);
  const visible = fields.filter((field) => !isStartDateField(field));
  return (
    <>
      <SortableSettingsList
        ids={visible.map(({ id }) => id)}
        onMove={(id, targetId) => {
          const next = reorderVisibleFields(fields, visible, id, targetId);
          if (next) onChange(next);
        }}
      >
        {visible.map((field) => (
          <CustomFieldRowEditor
            key={field.id}
            field={field}
            isAdded={field.id === addedId}
            onUpdate={(changes) =>
              onChange(fields.map((other) => (other === field ? { ...field, ...changes } : other)))
            }
            onRemove={() => setRemoved(field)}
          />
        ))}
      </SortableSettingsList>
      <SettingsListAddButton
        onClick={() => {
          const id = `field_${Date.now()}`;
          onChange([
            ...fields,
            {
              id,
              name: t("Новое поле"),
              type: "TEXT",
              position: fields.length,
              enabled: true,
              isRequired: false,
              defaultValue: "",
            },
          ]);
          setAddedId(id);
        }}
      >
        {t("Добавить поле")}
      </SettingsListAddButton>
      <ConfirmDialog
        isOpen={removed !== null}
        title={t("Удалить поле «{{name}}»?", { name: removed?.name })}
        description={t("Значения этого поля во всех чатах будут потеряны после сохранения настроек.")}
        onCancel={() => setRemoved(null)}
        onConfirm={() => {
          onChange(fields.filter(({ id }) => id !== removed?.id));
          setRemoved(null);
        }}
      />
    </>
  );
}
