/*
 * Offers the choice of a transcription model and, below it, of the languages that model takes. The
 * select works with string keys, which are turned back into a setting through the catalog, while
 * null stands for the usual model. The part for languages appears only when a model is chosen and
 * found, and takes one of three forms: a note, chips for several languages, or a select for one.
 * Everything goes out through the same onChange as a whole setting, never as a single field.
 */
import type { TranscriptionSetting } from "@/entities/call-settings/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Chip } from "@/shared/ui/pickers/Chip";
import { Select, SelectContent, SelectGroup, SelectItem, SelectTrigger } from "@/shared/ui/Select";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import {
  findTranscriptionModel,
  groupTranscriptionModels,
  toggleLanguage,
  transcriptionModelKey,
} from "./transcriptionChoice";
import { languageDisplayName, transcriptionProviderLabel } from "./transcriptionTexts";
import type { TranscriptionCatalog, TranscriptionModel } from "./useTranscriptionModels";

/**
 * Stands in the selects for null, which is what the setting itself holds: no chosen model, or no
 * chosen language.
 */
const USUAL = "default";
const CHOSEN_CLASS = "bg-primary-soft text-primary shadow-none dark:bg-primary-soft";

interface TranscriptionModelPickerProps {
  /** Null: the usual model. */
  value: TranscriptionSetting | null;
  onChange: (value: TranscriptionSetting | null) => void;
  /**
   * Null while it loads and also when loading has failed; isCatalogUnavailable tells the two
   * apart.
   */
  catalog: TranscriptionCatalog | null;
  isCatalogUnavailable?: boolean;
  disabled?: boolean;
  /** "row": with its title inside, for narrow panels. */
  presentation?: "field" | "row";
  /** Stands above a field. */
  label?: string;
  className?: string;
}

/** Which model writes down what is said in calls, and in which languages. */
export function TranscriptionModelPicker({
  value,
  onChange,
  catalog,
  isCatalogUnavailable = false,
  disabled = false,
  presentation = "field",
  label,
  className,
}: TranscriptionModelPickerProps) {
  const { t } = useI18n();
  const title = label ?? t("Модель расшифровки");
  const isRow = presentation === "row";
  const unavailable = t("Не удалось загрузить модели — попробуйте позже");
  // A field gives way to the message altogether. A row keeps its title and shows the message
  // inside the disabled select.
  if (!catalog && isCatalogUnavailable && !isRow) {
    return <p className={mergeClassNames("text-muted-foreground text-xs", className)}>{unavailable}</p>;
  }

  const usualName = catalog?.usual.model;
  const usual = usualName ? t("По умолчанию: {{name}}", { name: usualName }) : t("По умолчанию");
  // Built by the same function as the keys of the items, otherwise the select wouldn't find its
  // chosen item.
  const chosenKey = value ? transcriptionModelKey({ provider: value.provider, name: value.model }) : USUAL;
  const waiting = isCatalogUnavailable ? unavailable : <SkeletonLine size="xs" className="w-24" />;
  // The name comes from the setting and not from the catalog, so a model that is no longer offered
  // still shows by name. Without a catalog even a known choice gives way to the skeleton or the
  // message.
  const chosen = catalog ? (value?.model ?? usual) : waiting;

  const choose = (key: string | null) => {
    // Choosing the same model again must not get through, since the change below would clear its
    // languages.
    if (!catalog || !key || key === chosenKey) return;
    const model = catalog.models.find((one) => transcriptionModelKey(one) === key);
    // Languages belong to a model, so a new one starts without any: picking "2" of provider "A"
    // gives provider "A", model "2", languages null.
    if (model) onChange({ provider: model.provider, model: model.name, languages: null });
    else if (key === USUAL) onChange(null);
  };
  // Nothing found means no languages below, though the setting itself stays as it is.
  const model = findTranscriptionModel(catalog, value);
  return (
    <div className={mergeClassNames("flex min-w-0 flex-col gap-2", className)}>
      {label && !isRow && <span className="font-medium text-ui">{label}</span>}
      <Select value={chosenKey} onValueChange={choose} disabled={disabled || !catalog}>
        <SelectTrigger
          aria-label={title}
          className={mergeClassNames("w-full", isRow && "h-auto min-h-11 border-0 px-2 py-1.5 shadow-none")}
        >
          <span className="min-w-0 flex-1 text-start">
            {isRow && <span className="block truncate">{title}</span>}
            <span className={mergeClassNames("block truncate", isRow && "text-muted-foreground text-xs")}>
              {chosen}
            </span>
          </span>
        </SelectTrigger>
        <SelectContent>
          <SelectItem value={USUAL}>{usual}</SelectItem>
          {groupTranscriptionModels(catalog, value).map(({ provider, models }) => (
            <SelectGroup key={provider} label={transcriptionProviderLabel(provider)}>
              {models.map((one) => (
                <SelectItem key={one.name} value={transcriptionModelKey(one)}>
                  {one.name}
                </SelectItem>
              ))}
            </SelectGroup>
          ))}
        </SelectContent>
      </Select>
      {value && model && (
        <div className={isRow ? "px-2" : undefined}>
          <Languages value={value} model={model} onChange={onChange} disabled={disabled} />
        </div>
      )}
    </div>
  );
}

interface LanguagesProps extends Pick<TranscriptionModelPickerProps, "onChange" | "disabled"> {
  value: TranscriptionSetting;
  model: TranscriptionModel;
}

function Languages({ value, model, onChange, disabled }: LanguagesProps) {
  const { t } = useI18n();
  const { languages } = model;
  // Null means that there is nothing to choose: the model finds out the language by itself.
  if (!languages) {
    return (
      <p className="text-muted-foreground text-xs">
        {t("Языки")}: {t("Определяются сами")}
      </p>
    );
  }
  if (model.isMultilingual) {
    return (
      <fieldset disabled={disabled} className="flex min-w-0 flex-wrap gap-1.5">
        <legend className="mb-1.5 text-muted-foreground text-xs">{t("Языки")}</legend>
        {languages.map((language) => {
          // With languages null no chip is active, which means that the choice is left to the
          // model.
          const isActive = value.languages?.includes(language) ?? false;
          return (
            <Chip
              key={language}
              label={languageDisplayName(language)}
              isActive={isActive}
              onSelect={() => onChange({ ...value, languages: toggleLanguage(value, language) })}
              className={isActive ? CHOSEN_CLASS : "bg-accent"}
            />
          );
        })}
      </fieldset>
    );
  }
  // A model that takes one language at a time gets a select, with the usual choice first as the
  // way back to null.
  const items = [
    { value: USUAL, label: t("По умолчанию") },
    ...languages.map((language) => ({ value: language, label: languageDisplayName(language) })),
  ];
  // Only the first stored language counts here. With ["ru", "en"], left from elsewhere, "ru"
  // shows, and the next choice writes a list of one.
  const chosen = value.languages?.[0] ?? USUAL;
  return (
    <Select
      value={chosen}
      disabled={disabled}
      onValueChange={(language) => {
        // An empty value and the language already chosen bring no change, so onChange isn't called
        // for nothing.
        if (!language || language === chosen) return;
        onChange({ ...value, languages: language === USUAL ? null : [language] });
      }}
    >
      <SelectTrigger aria-label={t("Язык")} className="w-full">
        <span className="truncate">{items.find((item) => item.value === chosen)?.label ?? chosen}</span>
      </SelectTrigger>
      <SelectContent>
        {items.map((item) => (
          <SelectItem key={item.value} value={item.value}>
            {item.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
