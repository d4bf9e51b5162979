import { Check } from "lucide-react";
import { type KeyboardEvent, type ReactNode, type Ref, useImperativeHandle, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";
import { Command, CommandEmpty, CommandGroup, CommandInput, CommandItem, CommandList } from "../Command";
import { mergeClassNames } from "../mergeClassNames";
import { beginnersFirst } from "./beginnersFirst";
import { filterByKeywords } from "./filterByKeywords";

const MAX_STACK_AVATARS = 4;

export interface MemberPickerItem {
  /** Unique across all groups. */
  key: string;
  name: string;
  keywords?: string[];
}

interface MemberPickerGroup<Item extends MemberPickerItem> {
  key: string;
  heading: string;
  description?: string;
  items: Item[];
}

interface MemberMultiPickerProps<Item extends MemberPickerItem> {
  groups: MemberPickerGroup<Item>[];
  renderAvatar(item: Item, mode: "row" | "stack"): ReactNode;
  onSubmit(chosen: Item[]): void;
  /** Shown when there is nobody to choose from. */
  emptyText?: string;
  className?: string;
  onSearchChange?(search: string): void;
  isSearching?: boolean;
  /** Who is chosen so far, for the popover around the list: it may be closed before the button is pressed. */
  chosenRef?: Ref<Item[]>;
}

export function MemberMultiPicker<Item extends MemberPickerItem>({
  groups,
  renderAvatar,
  onSubmit,
  emptyText,
  className,
  onSearchChange,
  isSearching = false,
  chosenRef,
}: MemberMultiPickerProps<Item>) {
  const { t } = useI18n();
  const [search, setSearch] = useState("");
  const [chosenKeys, setChosenKeys] = useState<string[]>([]);
  const items = new Map(groups.flatMap((group) => group.items).map((item) => [item.key, item]));
  // Somebody whom the next search doesn't find stays chosen and comes back with the next list that has them.
  const chosen = chosenKeys.flatMap((key) => items.get(key) ?? []);
  useImperativeHandle(chosenRef, () => chosen);

  const field = useRef<HTMLInputElement>(null);

  const toggle = (key: string) => {
    setChosenKeys((keys) => (keys.includes(key) ? keys.filter((other) => other !== key) : [...keys, key]));
    // The next name takes the place of this one.
    field.current?.select();
  };

  const submit = () => {
    if (chosen.length > 0) onSubmit(chosen);
  };

  const submitByKeyboard = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    event.stopPropagation();
    submit();
  };

  const emptyNote = isSearching ? t("Ищем…") : emptyText && items.size === 0 ? emptyText : t("Не найдено");

  return (
    <Command
      filter={filterByKeywords}
      onKeyDown={submitByKeyboard}
      // Of one height: what is typed and ticked must not move the popover, and the rows with it.
      className={mergeClassNames("h-82", className)}
    >
      <CommandInput
        ref={field}
        placeholder={t("Поиск...")}
        onValueChange={(text) => {
          setSearch(text);
          onSearchChange?.(text);
        }}
      />
      <CommandList
        aria-multiselectable="true"
        // One goes on typing in the field.
        onMouseDown={(event) => event.preventDefault()}
        className="min-h-0 flex-1"
      >
        <CommandEmpty>{emptyNote}</CommandEmpty>
        {groups.map(
          ({ key, heading, description, items: members }) =>
            members.length > 0 && (
              <CommandGroup
                key={key}
                heading={
                  <>
                    {heading}
                    {description && (
                      <span className="block text-faint-foreground text-tiny">{description}</span>
                    )}
                  </>
                }
              >
                {beginnersFirst(members, search, ({ name }) => name).map((item) => (
                  <MemberRow
                    key={item.key}
                    item={item}
                    avatar={renderAvatar(item, "row")}
                    isChosen={chosenKeys.includes(item.key)}
                    onToggle={() => toggle(item.key)}
                  />
                ))}
              </CommandGroup>
            ),
        )}
      </CommandList>
      {chosen.length > 0 && (
        <div className="flex shrink-0 items-center justify-between gap-2 border-border border-t px-3 py-2">
          <div className="flex min-w-0 items-center">
            {chosen.slice(0, MAX_STACK_AVATARS).map((item, index) => (
              <span
                key={item.key}
                className={mergeClassNames("flex rounded-full ring-2 ring-popover", index > 0 && "-ms-1.5")}
              >
                {renderAvatar(item, "stack")}
              </span>
            ))}
            {chosen.length > MAX_STACK_AVATARS && (
              <span className="ms-1.5 font-medium text-muted-foreground text-xs">
                +{chosen.length - MAX_STACK_AVATARS}
              </span>
            )}
          </div>
          <Button size="sm" onClick={submit} onKeyDown={keepEnter}>
            {t("Добавить")} {chosen.length}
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

interface MemberRowProps {
  item: MemberPickerItem;
  avatar: ReactNode;
  isChosen: boolean;
  onToggle(): void;
}

function MemberRow({ item, avatar, isChosen, onToggle }: MemberRowProps) {
  return (
    <CommandItem
      value={item.key}
      keywords={[item.name, ...(item.keywords ?? [])]}
      aria-checked={isChosen}
      onSelect={onToggle}
      className={mergeClassNames(
        "min-h-10",
        isChosen &&
          "bg-primary-soft data-[selected=true]:bg-[color-mix(in_srgb,var(--primary-soft),var(--primary)_7%)]",
      )}
    >
      {avatar}
      <span className="min-w-0 flex-1 truncate">{item.name}</span>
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
