/*
 * Draws the rows of a picker: one kind that toggles a target, one that opens a container. Both
 * pass their avatar, title and trailing content to `PickerRow`, which renders a single button with
 * the role of an option. No state is kept here: what is chosen or disabled comes in as props, and
 * a click goes back to the caller.
 */
import { Check, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import type { ForwardContainer, ForwardTarget } from "@/features/forward/forwardTargets";
import { pickerEntryKey } from "@/features/forward/forwardTargets";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ForwardTargetAvatar, StreamAvatar } from "./ForwardTargetAvatar";

interface ForwardTargetRowProps {
  target: ForwardTarget;
  checked: boolean;
  disabled: boolean;
  onToggle: () => void;
}

export function ForwardTargetRow({ target, checked, disabled, onToggle }: ForwardTargetRowProps) {
  return (
    <PickerRow
      avatar={<ForwardTargetAvatar target={target} />}
      title={target.title}
      isChosen={checked}
      isDisabled={disabled}
      onClick={onToggle}
    >
      {target.kind === "chat" && (
        <span className="shrink-0 text-muted-foreground text-xs">{target.sourceLabel}</span>
      )}
      <span
        className={mergeClassNames(
          "flex size-5 shrink-0 items-center justify-center rounded-full border border-input",
          checked && "border-transparent bg-primary text-primary-foreground",
        )}
      >
        {checked && <Check aria-hidden className="size-3 [stroke-width:2.5]" />}
      </span>
    </PickerRow>
  );
}

/** Opens the stream's chats. */
export function ForwardContainerRow({
  container,
  onOpen,
}: {
  container: ForwardContainer;
  onOpen: () => void;
}) {
  // A container is entered, not chosen, so `isChosen` is fixed at false. The `id` is built from
  // the entry's key, which gives the row a stable name in the page; target rows pass none.
  return (
    <PickerRow
      id={`forward-container-${pickerEntryKey(container)}`}
      avatar={<StreamAvatar />}
      title={container.title}
      isChosen={false}
      onClick={onOpen}
    >
      <ChevronRight aria-hidden className="size-4 text-faint-foreground" />
    </PickerRow>
  );
}

interface PickerRowProps {
  id?: string;
  avatar: ReactNode;
  title: string;
  isChosen: boolean;
  isDisabled?: boolean;
  onClick: () => void;
  /** Behind the title. */
  children: ReactNode;
}

/**
 * The button takes the role of an option, so the choice is told by `aria-selected` and not by
 * colour alone. `content-visibility:auto` lets the browser skip painting rows out of view, and the
 * intrinsic 44px holds their place, equal to `min-h-11` at a 16px root, so the scroll height stays
 * steady. `bdi` keeps a title of another writing direction from reordering what stands beside it.
 */
function PickerRow({ id, avatar, title, isChosen, isDisabled, onClick, children }: PickerRowProps) {
  return (
    <button
      type="button"
      role="option"
      id={id}
      aria-selected={isChosen}
      disabled={isDisabled}
      data-picker-row
      onClick={onClick}
      className={mergeClassNames(
        "flex min-h-11 w-full items-center gap-2.5 rounded-lg px-2 text-start text-sm outline-none -outline-offset-3 [contain-intrinsic-size:auto_44px] [content-visibility:auto] hover:bg-accent focus-visible:focus-field disabled:opacity-45 max-md:min-h-12",
        isChosen && "bg-primary-soft hover:bg-primary-soft",
      )}
    >
      {avatar}
      <bdi className="min-w-0 flex-1 truncate font-medium">{title}</bdi>
      {children}
    </button>
  );
}
