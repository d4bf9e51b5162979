import { Plus, X } from "lucide-react";
import { useState } from "react";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Checkbox } from "@/shared/ui/Checkbox";
import { writeOver } from "./writeOver";

type Option = NonNullable<CustomFieldDefinition["values"]>[number];

const OPTION_NAME_MAX_LENGTH = 50;

interface CustomFieldOptionsEditorProps {
  fieldType: "SELECT" | "MULTISELECT";
  options: readonly Option[];
  onChange: (options: Option[]) => void;
}

/** What can be chosen in a list; what is ticked is chosen already in a new chat. */
export function CustomFieldOptionsEditor({ fieldType, options, onChange }: CustomFieldOptionsEditorProps) {
  const { t } = useI18n();
  const [addedId, setAddedId] = useState<string | null>(null);
  const update = (changed: Option, changes: Partial<Option>) =>
    onChange(options.map((option) => (option === changed ? { ...option, ...changes } : option)));
  const setDefault = (chosen: Option, isDefault: boolean) => {
    const isOnlyOne = fieldType === "SELECT" && isDefault;
    onChange(
      options.map((option) =>
        option === chosen
          ? { ...option, default: isDefault }
          : isOnlyOne
            ? { ...option, default: false }
            : option,
      ),
    );
  };
  return (
    <>
      {options.map((option) => {
        const { id, name } = option;
        return (
          <span
            key={id}
            className="flex h-8 items-center gap-2 rounded-lg bg-accent ps-2.5 text-ui has-[input:focus-visible]:focus-field max-md:h-touch"
          >
            <Checkbox
              checked={option.default}
              title={t("Опция по умолчанию")}
              aria-label={t("Опция по умолчанию {{name}}", { name })}
              onCheckedChange={(checked) => setDefault(option, checked)}
            />
            <input
              ref={id === addedId ? writeOver : undefined}
              value={name}
              placeholder={t("Название опции")}
              aria-label={t("Название опции")}
              maxLength={OPTION_NAME_MAX_LENGTH}
              onChange={({ target }) => update(option, { name: target.value })}
              className="field-sizing-content min-w-12 max-w-56 bg-transparent outline-none placeholder:text-faint-foreground max-md:text-base"
            />
            <Button
              variant="ghost"
              size="icon"
              aria-label={t("Удалить опцию {{name}}", { name })}
              onClick={() => onChange(options.filter((other) => other !== option))}
              className="text-muted-foreground max-md:size-touch [&_svg]:size-3.5"
            >
              <X />
            </Button>
          </span>
        );
      })}
      <Button
        variant="ghost"
        className="px-2 text-primary text-ui max-md:h-touch"
        onClick={() => {
          const number = options.length + 1;
          const option: Option = {
            id: `opt_${Date.now()}_${options.length}`,
            name: t("Опция {{number}}", { number }),
            position: options.length,
            enabled: true,
            default: false,
          };
          onChange([...options, option]);
          setAddedId(option.id);
        }}
      >
        <Plus className="size-3.5" />
        {t("Добавить опцию")}
      </Button>
    </>
  );
}
