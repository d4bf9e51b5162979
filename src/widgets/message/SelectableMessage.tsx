import { Check } from "lucide-react";
import { type ComponentProps, type MouseEvent, useEffect, useEffectEvent } from "react";
import { registerSelectableSnapshot, useMessageSelectionStore } from "@/features/message-selection/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { messageStopProps } from "./keepFocus";
import type { MessageFlags } from "./messageFlags";
import type { MessageRowProps } from "./messageRowProps";
import { canSelect, takeSnapshot } from "./messageSnapshot";

interface SelectableMessageProps extends ComponentProps<"div"> {
  row: MessageRowProps;
  flags: MessageFlags;
}

const CONTROLS = "a, button, input, textarea, [role=checkbox]";

/** The row of a message. While messages of its chat are chosen, a click anywhere on it chooses it. */
export function SelectableMessage({ row, flags, className, children, ...rest }: SelectableMessageProps) {
  const { message } = row;
  const { isSelecting } = row.around;
  const isSelectable = isSelecting && canSelect(row, flags);

  const register = useEffectEvent(() => registerSelectableSnapshot(takeSnapshot(row, flags)));
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is chosen later says what the message says then
  useEffect(() => {
    if (isSelectable) register();
  }, [isSelectable, message]);

  const choose = ({ shiftKey }: { shiftKey: boolean }) => {
    const { toggleMessage, selectRange } = useMessageSelectionStore.getState();
    (shiftKey ? selectRange : toggleMessage)(takeSnapshot(row, flags));
  };
  const selectingProps = isSelectable && {
    onClick(event: MouseEvent) {
      const { target, currentTarget } = event;
      const isInRow = target instanceof Element && currentTarget.contains(target);
      if (isInRow && !target.closest(CONTROLS)) choose(event);
    },
    onMouseDown(event: MouseEvent) {
      // With Shift the browser would select all text in between.
      if (event.shiftKey) event.preventDefault();
    },
    // A double click would answer the message.
    onDoubleClickCapture: (event: MouseEvent) => event.stopPropagation(),
  };

  return (
    <div
      {...rest}
      {...selectingProps}
      data-selecting={isSelecting || undefined}
      className={mergeClassNames(
        className,
        isSelectable && "cursor-pointer",
        isSelecting &&
          "rounded-lg transition-colors duration-hover has-[>span>[aria-checked=true]]:bg-primary-soft",
      )}
    >
      {isSelecting && (
        <span
          className={mergeClassNames(
            "flex w-7 shrink-0 justify-center self-center",
            flags.isOwn && "me-auto",
          )}
        >
          {isSelectable && <SelectionMark messageId={message.id} onChoose={choose} />}
        </span>
      )}
      {children}
    </div>
  );
}

interface SelectionMarkProps {
  messageId: string;
  onChoose: (event: { shiftKey: boolean }) => void;
}

function SelectionMark({ messageId, onChoose }: SelectionMarkProps) {
  const { t } = useI18n();
  const isSelected = useMessageSelectionStore(({ selectedSnapshots }) => selectedSnapshots.has(messageId));
  return (
    // biome-ignore lint/a11y/useSemanticElements: a box doesn't say whether Shift was held
    <button
      type="button"
      role="checkbox"
      {...messageStopProps(messageId)}
      aria-checked={isSelected}
      aria-label={t("Выбрать сообщение для пересылки")}
      onClick={onChoose}
      className={mergeClassNames(
        "relative flex size-5 items-center justify-center rounded-full border border-input bg-card outline-none transition-colors duration-hover after:absolute after:-inset-2 focus-visible:focus-ring",
        isSelected && "border-transparent bg-primary text-primary-foreground",
      )}
    >
      {isSelected && <Check aria-hidden className="size-3 [stroke-width:2.5]" />}
    </button>
  );
}
