import { Search } from "lucide-react";
import type { KeyboardEventHandler, Ref } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";

interface ChatPickerSearchFieldProps {
  value: string;
  onChange(text: string): void;
  placeholder: string;
  onKeyDown?: KeyboardEventHandler<HTMLInputElement>;
  inputRef?: Ref<HTMLInputElement>;
  /** The id of the list that the field searches. */
  ariaControls?: string;
  /** The id of the highlighted row. */
  ariaActiveDescendant?: string;
  ariaLabel?: string;
  className?: string;
  showEnterHint?: boolean;
}

export function ChatPickerSearchField({
  value,
  onChange,
  placeholder,
  onKeyDown,
  inputRef,
  ariaControls,
  ariaActiveDescendant,
  ariaLabel,
  className,
  showEnterHint = true,
}: ChatPickerSearchFieldProps) {
  const { t } = useI18n();
  return (
    <label
      className={mergeClassNames(
        "flex h-10 shrink-0 items-center gap-2 rounded-xl border border-transparent bg-muted px-3 transition-colors duration-hover has-[input:focus-visible]:bg-card has-[input:focus-visible]:focus-field",
        className,
      )}
    >
      <Search aria-hidden className="size-4 text-muted-foreground" />
      <input
        ref={inputRef}
        type="search"
        value={value}
        placeholder={placeholder}
        aria-label={ariaLabel || t("Поиск")}
        aria-controls={ariaControls}
        aria-activedescendant={ariaActiveDescendant}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
        className="h-full min-w-0 flex-1 bg-transparent text-base outline-none placeholder:text-faint-foreground md:text-sm [&::-webkit-search-cancel-button]:hidden"
      />
      {showEnterHint && (
        <kbd
          aria-hidden
          className="flex h-5 min-w-5 items-center justify-center rounded-sm border border-border bg-card font-sans text-muted-foreground text-tiny"
        >
          ↵
        </kbd>
      )}
    </label>
  );
}
