import { Lock } from "lucide-react";
import { useState } from "react";
import {
  CUSTOM_FIELD_TYPE_LABELS,
  CUSTOM_FIELD_TYPES,
  isCustomFieldType,
  isSelectFieldType,
} from "@/entities/streams/customFields";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { readNumber, writeNumber } from "@/shared/lib/text/typedNumber";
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
            <DefaultValueField
              key={type}
              isNumber={type === "NUMBER"}
              value={defaultValue}
              onChange={(next) => onUpdate({ defaultValue: next })}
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

interface DefaultValueFieldProps {
  isNumber: boolean;
  value: string;
  onChange: (value: string) => void;
}

/** What is no number stays in the field, and the stream keeps what it had before. */
function DefaultValueField({ isNumber, value, onChange }: DefaultValueFieldProps) {
  const { t } = useI18n();
  const [typed, setTyped] = useState<{ text: string; before: string } | null>(null);
  const shown = typed?.text ?? (isNumber ? writeNumber(value) : value);
  const isWrong = isNumber && shown.trim() !== "" && readNumber(shown) === null;
  const change = (text: string) => {
    if (!isNumber) return onChange(text);
    const before = typed?.before ?? value;
    setTyped({ text, before });
    onChange(text.trim() ? String(readNumber(text) ?? before) : "");
  };
  return (
    <Input
      inputMode={isNumber ? "decimal" : undefined}
      value={shown}
      placeholder={t("Значение по умолчанию")}
      aria-label={t("Значение по умолчанию")}
      aria-invalid={isWrong || undefined}
      onChange={({ target }) => change(target.value)}
      onBlur={() => !isWrong && setTyped(null)}
      className="w-56"
    />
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
