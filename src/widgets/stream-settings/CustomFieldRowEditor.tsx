import { Lock } from "lucide-react";
import {
  CUSTOM_FIELD_TYPE_LABELS,
  CUSTOM_FIELD_TYPES,
  isCustomFieldType,
  isSelectFieldType,
} from "@/entities/streams/customFields";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { toWireEntityId } from "@/shared/lib/wire/wireId";
import { Checkbox } from "@/shared/ui/Checkbox";
import { Input } from "@/shared/ui/Input";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import { SettingsListRemoveButton } from "@/shared/ui/settings/SettingsList";
import { CustomFieldOptionsEditor } from "./CustomFieldOptionsEditor";
import { RowNameField } from "./RowNameField";
import { SortableSettingsRow } from "./SortableSettingsList";

const FIELD_NAME_MAX_LENGTH = 50;
const TYPES_WITH_DEFAULT = ["TEXT", "NUMBER", "LINK"];

interface CustomFieldRowEditorProps {
  field: CustomFieldDefinition;
  isAdded: boolean;
  onUpdate: (changes: Partial<CustomFieldDefinition>) => void;
  onRemove: () => void;
}

export function CustomFieldRowEditor({ field, isAdded, onUpdate, onRemove }: CustomFieldRowEditorProps) {
  const { t } = useI18n();
  const { id, name, type, enabled, isRequired, defaultValue, values = [] } = field;
  return (
    <SortableSettingsRow id={id} handleLabel={t("Переместить поле")} isDimmed={!enabled}>
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center justify-end gap-1.5">
          <span className="flex min-w-40 flex-1">
            <RowNameField
              value={name}
              placeholder={t("Название поля")}
              maxLength={FIELD_NAME_MAX_LENGTH}
              isAdded={isAdded}
              onChange={(next) => onUpdate({ name: next })}
            />
          </span>
          <FieldType
            type={type}
            isLocked={toWireEntityId(id) !== null}
            onChange={(next) => onUpdate({ type: next })}
          />
          <SettingsListRemoveButton label={t("Удалить поле {{name}}", { name })} onClick={onRemove} />
        </div>
        <div className="mt-1.5 flex min-h-8 flex-wrap items-center gap-2 ps-2.5">
          {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the control */}
          <label className="me-2 flex items-center gap-2 text-muted-foreground text-ui">
            <Checkbox checked={isRequired} onCheckedChange={(checked) => onUpdate({ isRequired: checked })} />
            {t("Обязательное")}
          </label>
          {TYPES_WITH_DEFAULT.includes(type) && (
            <Input
              type={type === "NUMBER" ? "number" : "text"}
              value={defaultValue}
              placeholder={t("Значение по умолчанию")}
              aria-label={t("Значение по умолчанию")}
              onChange={({ target }) => onUpdate({ defaultValue: target.value })}
              className="w-56"
            />
          )}
          {isSelectFieldType(type) && (
            <CustomFieldOptionsEditor
              fieldType={type}
              options={values}
              onChange={(next) => onUpdate({ values: next })}
            />
          )}
        </div>
      </div>
    </SortableSettingsRow>
  );
}

interface FieldTypeProps {
  type: string;
  /** Chats hold values of this type by now. */
  isLocked: boolean;
  onChange: (type: string) => void;
}

function FieldType({ type, isLocked, onChange }: FieldTypeProps) {
  const { t } = useI18n();
  const labelOf = (value: string) => (isCustomFieldType(value) ? t(CUSTOM_FIELD_TYPE_LABELS[value]) : value);
  if (isLocked) {
    return (
      <span
        title={t("Тип нельзя менять после создания — значения в чатах осиротеют")}
        className="flex h-8 w-40 items-center justify-between gap-2 px-2.5 text-muted-foreground text-ui"
      >
        <span className="truncate">{labelOf(type)}</span>
        <Lock aria-hidden className="size-3.5 shrink-0 text-faint-foreground" />
      </span>
    );
  }
  return (
    <Select value={type} onValueChange={(next) => next && onChange(next)}>
      <SelectTrigger aria-label={t("Тип поля")} className="w-40">
        <SelectValue>{labelOf(type)}</SelectValue>
      </SelectTrigger>
      <SelectContent>
        {CUSTOM_FIELD_TYPES.map((value) => (
          <SelectItem key={value} value={value}>
            {labelOf(value)}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
