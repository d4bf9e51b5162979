import { Pencil } from "lucide-react";
import { type MouseEvent, type ReactNode, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface FieldRowProps {
  icon: ReactNode;
  label: string;
  isRequired?: boolean;
  /** What the pencil is called, and what it opens beside the list, which stays in view. */
  edit?: { label: string; title: string; editor: (close: () => void) => ReactNode };
  children: ReactNode;
}

/** The list stays in view while one of its rows is changed. */
export const BESIDE_LIST = { side: "left", align: "start", sideOffset: 16 } as const;

/** One thing about a chat: its name, its value and, under the pointer, the pencil. */
export function FieldRow({ icon, label, isRequired, edit, children }: FieldRowProps) {
  const { t } = useI18n();
  const row = useRef<HTMLDivElement>(null);
  const [isOpen, setOpen] = useState(false);
  /** The press itself has closed what was open: its click shall not open it again. */
  const closes = useRef(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the field in it is the control
    // biome-ignore lint/a11y/useKeyWithClickEvents: keys reach the field itself
    <div
      ref={row}
      data-slot="field-row"
      onPointerDownCapture={({ currentTarget }) => {
        closes.current = currentTarget.querySelector("[aria-expanded=true]") !== null;
      }}
      onClick={(event) => !closes.current && leadToField(event)}
      className={mergeClassNames(
        "group/field group/row -mx-2 flex min-h-8 items-center rounded-lg px-2 text-ui hover:bg-accent max-md:min-h-touch",
        isOpen && "bg-accent",
      )}
    >
      <span className="flex w-31 shrink-0 items-center gap-2 pe-2 text-muted-foreground [&>svg]:size-3.5 [&>svg]:shrink-0">
        {icon}
        <span title={label} className="truncate">
          {label}
        </span>
        {isRequired && (
          <span title={t("Обязательное поле")} className="-ms-1 text-destructive">
            *
          </span>
        )}
      </span>
      <div className="flex min-w-0 flex-1 items-center gap-1.5">{children}</div>
      {edit && (
        <Popover open={isOpen} onOpenChange={setOpen}>
          <PopoverTrigger render={<PencilButton tooltip={edit.label} />}>
            <Pencil aria-hidden />
          </PopoverTrigger>
          <PopoverContent {...BESIDE_LIST} anchor={row} aria-label={edit.title} className="w-80">
            <p className="font-semibold">{edit.title}</p>
            {edit.editor(() => setOpen(false))}
          </PopoverContent>
        </Popover>
      )}
    </div>
  );
}

/** What is typed after a click beside a field is meant for it, and would go into the conversation. */
function leadToField({ target, currentTarget }: MouseEvent<HTMLElement>): void {
  const isBeside =
    target instanceof Element &&
    currentTarget.contains(target) &&
    !target.closest("a, button, input, [role=switch]");
  if (!isBeside || getSelection()?.isCollapsed === false) return;
  const field = currentTarget.querySelector<HTMLElement>("input, [aria-haspopup]");
  if (field instanceof HTMLInputElement) field.focus();
  else field?.click();
}

const PencilButton = (props: Parameters<typeof TooltipIconButton>[0]) => (
  <TooltipIconButton
    size="icon-xs"
    {...props}
    className="row-action text-muted-foreground data-popup-open:bg-primary-soft data-popup-open:text-primary"
  />
);
