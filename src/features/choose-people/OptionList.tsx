import { Check } from "lucide-react";
import { type KeyboardEvent, useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from "@/shared/ui/Command";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { chatPickerRowKey } from "@/shared/ui/pickers/ChatPickerRow";
import { ChoiceAvatar } from "./ChoiceAvatar";
import { type Choice, isChosen, type PeopleListProps, toggleChoice } from "./choices";

const MAX_STACK_AVATARS = 4;

export type OptionListProps = PeopleListProps & {
  /** Shown when nobody is listed. */
  emptyText?: string;
  /** Of the search field. */
  placeholder?: string;
  /** For a list that comes into an open popover, which gives no focus any more. */
  autoFocus?: boolean;
} & (
    | { /** The next takes the place of the last. */ mode: "one" }
    | { mode: "many"; submitText: string; onDone(chosen: readonly Choice[]): void }
  );

export function OptionList(props: OptionListProps) {
  const { mode, text, onText, isLoading, groups, chosen, onChosen, emptyText, placeholder, autoFocus } =
    props;
  const { t } = useI18n();
  const field = useRef<HTMLInputElement>(null);

  const choose = (choice: Choice) => {
    const next = toggleChoice(chosen, choice);
    onChosen(mode === "one" ? next.slice(-1) : next);
    // The next name takes the place of this one.
    field.current?.select();
  };
  const submit = () => {
    if (mode === "many" && chosen.length > 0) props.onDone(chosen);
  };
  const submitByKeyboard = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    event.stopPropagation();
    submit();
  };

  return (
    <Command
      shouldFilter={false}
      onKeyDown={submitByKeyboard}
      // Of one height: what is typed and ticked must not move the popover, and the rows with it.
      className="h-82"
    >
      <CommandInput
        ref={field}
        autoFocus={autoFocus}
        value={text}
        placeholder={placeholder ?? t("Поиск...")}
        onValueChange={onText}
      />
      <CommandList
        aria-multiselectable={mode === "many"}
        // One goes on typing in the field.
        onMouseDown={(event) => event.preventDefault()}
        className="min-h-0 flex-1"
      >
        <CommandEmpty>{isLoading ? t("Ищем…") : emptyText || t("Не найдено")}</CommandEmpty>
        {groups.map(
          ({ key, heading, note, items }) =>
            items.length > 0 && (
              <CommandGroup
                key={key}
                heading={
                  heading && (
                    <>
                      {heading}
                      {note && <span className="block text-faint-foreground text-tiny">{note}</span>}
                    </>
                  )
                }
              >
                {items.map((choice) => (
                  <OptionRow
                    key={chatPickerRowKey(choice)}
                    choice={choice}
                    isChosen={isChosen(chosen, choice)}
                    onChoose={() => choose(choice)}
                  />
                ))}
              </CommandGroup>
            ),
        )}
      </CommandList>
      {mode === "many" && chosen.length > 0 && (
        <div className="flex shrink-0 items-center justify-between gap-2 border-border border-t px-3 py-2">
          <div className="flex min-w-0 items-center">
            {chosen.slice(0, MAX_STACK_AVATARS).map((choice, index) => (
              <span
                key={chatPickerRowKey(choice)}
                className={mergeClassNames("flex rounded-full ring-2 ring-popover", index > 0 && "-ms-1.5")}
              >
                <ChoiceAvatar choice={choice} size="xs" />
              </span>
            ))}
            {chosen.length > MAX_STACK_AVATARS && (
              <span className="ms-1.5 font-medium text-muted-foreground text-xs">
                +{chosen.length - MAX_STACK_AVATARS}
              </span>
            )}
          </div>
          <Button size="sm" onClick={submit} onKeyDown={keepEnter}>
            {props.submitText} {chosen.length}
          </Button>
        </div>
      )}
    </Command>
  );
}

/** The list around the button would take the key for its highlighted row. */
function keepEnter(event: KeyboardEvent) {
  if (event.key === "Enter" && !event.ctrlKey && !event.metaKey) event.stopPropagation();
}

interface OptionRowProps {
  choice: Choice;
  isChosen: boolean;
  onChoose(): void;
}

function OptionRow({ choice, isChosen, onChoose }: OptionRowProps) {
  return (
    <CommandItem
      value={chatPickerRowKey(choice)}
      aria-checked={isChosen}
      onSelect={onChoose}
      className={mergeClassNames(
        "min-h-10",
        isChosen &&
          "bg-primary-soft data-[selected=true]:bg-[color-mix(in_srgb,var(--primary-soft),var(--primary)_7%)]",
      )}
    >
      <ChoiceAvatar choice={choice} size="sm" />
      <span className="min-w-0 flex-1 truncate">
        {choice.name}
        {choice.note && <span className="text-muted-foreground"> · {choice.note}</span>}
      </span>
      <span
        className={mergeClassNames(
          "flex size-5 shrink-0 items-center justify-center rounded-full border border-input",
          isChosen && "border-transparent bg-primary text-primary-foreground",
        )}
      >
        {isChosen && <Check aria-hidden className="size-3 [stroke-width:2.5]" />}
      </span>
    </CommandItem>
  );
}
