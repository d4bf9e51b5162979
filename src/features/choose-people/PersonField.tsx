import { ChevronsUpDown } from "lucide-react";
import { useId, useState } from "react";
import { FIELD_CLASS } from "@/shared/ui/Input";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { ChoosePeople } from "./ChoosePeople";
import { type Choice, findChoices } from "./choices";

interface PersonFieldProps {
  label: string;
  /** Stands there while nobody is chosen. */
  placeholder: string;
  people: readonly Choice[];
  chosen: Choice | null;
  onChange: (chosen: Choice | null) => void;
  /** The placeholder then stands first in the list too. */
  offersNobody?: boolean;
  /** Why nobody is listed yet. */
  loadingText?: string;
  disabled?: boolean;
}

/** A form's field for one person, or nobody. */
export function PersonField({
  label,
  placeholder,
  people,
  chosen,
  onChange,
  offersNobody = false,
  loadingText,
  disabled,
}: PersonFieldProps) {
  const [isOpen, setIsOpen] = useState(false);
  const [text, setText] = useState("");
  const labelId = useId();
  const valueId = useId();
  const nobody: Choice = { kind: "nobody", id: "", name: placeholder, avatarUrl: null };
  const choices = offersNobody ? [nobody, ...people] : people;
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <span id={labelId} className="text-muted-foreground text-xs">
        {label}
      </span>
      <Popover
        open={isOpen}
        onOpenChange={(opens) => {
          setIsOpen(opens);
          if (opens) setText("");
        }}
      >
        <PopoverTrigger
          disabled={disabled}
          aria-labelledby={`${labelId} ${valueId}`}
          className={mergeClassNames(
            FIELD_CLASS,
            "flex h-control items-center justify-between gap-2 text-start data-popup-open:focus-field",
          )}
        >
          <span id={valueId} className={mergeClassNames("truncate", !chosen && "text-faint-foreground")}>
            {chosen ? [chosen.name, chosen.note].filter(Boolean).join(" · ") : placeholder}
          </span>
          <ChevronsUpDown aria-hidden className="size-4 text-muted-foreground" />
        </PopoverTrigger>
        <PopoverContent align="start" aria-label={label} className="w-(--anchor-width) overflow-hidden p-0">
          <ChoosePeople
            mode="one"
            text={text}
            onText={setText}
            isLoading={false}
            groups={[{ key: "people", heading: "", items: loadingText ? [] : findChoices(choices, text) }]}
            chosen={[chosen ?? nobody]}
            emptyText={loadingText}
            onChosen={([next = null]) => {
              onChange(next?.kind === "nobody" ? null : next);
              if (next || !chosen) setIsOpen(false);
            }}
          />
        </PopoverContent>
      </Popover>
    </div>
  );
}
