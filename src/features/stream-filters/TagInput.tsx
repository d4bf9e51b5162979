/*
 * Edits the tags of a condition draft. It keeps no state: the tags and the text in the field come
 * from the draft and go back through onChange, while withTag decides whether the text becomes a
 * tag. Enter and leaving the field finish a tag, as does a comma in the sheet, and Backspace in an
 * empty field takes the last tag away.
 */
import { X } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { Input } from "@/shared/ui/Input";
import type { ConditionValuesProps } from "./ConditionValues";
import { withTag } from "./conditionDraft";

/** Tags are written one after the other; what still stands in the field counts too. */
export function TagInput({ draft, onChange }: ConditionValuesProps) {
  const { t } = useI18n();
  const { editor, target, values: tags, typed } = draft;
  const item = target.label.toLowerCase();
  // The text can be passed in because a comma is caught before the new value has reached the
  // draft. The field is cleared even when withTag finds the tag already there.
  const add = (text = typed) => onChange({ values: withTag({ ...draft, typed: text }), typed: "" });
  const invitation =
    tags.length > 0 ? t("Ещё {{item}}...", { item }) : t("Введите {{item}}, Enter", { item });
  return (
    <div className="flex flex-col gap-2">
      {tags.length > 0 && (
        <ul className="flex flex-wrap gap-1">
          {tags.map((tag) => (
            <li key={tag} className="flex max-w-full">
              <Badge variant="secondary" className="max-w-full pe-0.5 max-md:h-9 max-md:ps-3 max-md:text-ui">
                <bdi className="truncate">{tag}</bdi>
                <button
                  type="button"
                  aria-label={`${t("Убрать тег")} ${tag}`}
                  onClick={() => onChange({ values: tags.filter((other) => other !== tag) })}
                  className="flex size-4 shrink-0 items-center justify-center rounded-full text-muted-foreground outline-none hover:text-foreground focus-visible:focus-ring max-md:size-9"
                >
                  <X aria-hidden />
                </button>
              </Badge>
            </li>
          ))}
        </ul>
      )}
      <Input
        autoFocus
        value={typed}
        aria-label={target.label}
        placeholder={editor === "sheet" ? t("Введите тег и Enter") : invitation}
        onChange={({ target: { value } }) => {
          if (editor === "sheet" && value.includes(",")) add(value.replaceAll(",", ""));
          else onChange({ typed: value });
        }}
        onKeyDown={(event) => {
          // While an input method is composing, Enter only confirms the characters and must not
          // finish the tag. On a blank field Enter is left to its usual effect.
          if (event.key === "Enter" && typed.trim() && !event.nativeEvent.isComposing) {
            event.preventDefault();
            add();
          } else if (event.key === "Backspace" && !typed) onChange({ values: tags.slice(0, -1) });
        }}
        onBlur={() => typed.trim() && add()}
      />
    </div>
  );
}
