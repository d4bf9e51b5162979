/*
 * Draws a checkbox for each thing that can stay with an app. The list holds no choice of its own:
 * `kept` comes from the parent, and each toggle reports a whole new array.
 */
import { useId } from "react";
import type { TransferKeep } from "@/entities/app-transfers/records";
import { Checkbox } from "@/shared/ui/Checkbox";
import { type TransferRole, transferKeepText } from "./texts";

interface KeepListProps {
  offered: readonly TransferKeep[];
  kept: readonly TransferKeep[];
  /** Whose words they are in. */
  reader: TransferRole;
  /**
   * Gets the full list, not the change. With `a` kept, ticking `b` gives `[a, b]`, and unticking
   * `a` then gives `[b]`. The order is that of ticking, not of `offered`.
   */
  onChange(kept: readonly TransferKeep[]): void;
}

/** What stays with an app that changes hands. */
export const KeepList = ({ offered, kept, reader, onChange }: KeepListProps) =>
  offered.map((keep) => (
    <KeepRow
      key={keep}
      {...transferKeepText(keep, reader)}
      isKept={kept.includes(keep)}
      onChange={(isKept) => onChange(isKept ? [...kept, keep] : kept.filter((other) => other !== keep))}
    />
  ));

interface KeepRowProps {
  label: string;
  hint: string;
  isKept: boolean;
  onChange(isKept: boolean): void;
}

function KeepRow({ label, hint, isKept, onChange }: KeepRowProps) {
  // Unique to each row, so the label and the hint are tied to their own checkbox.
  const id = useId();
  return (
    <div className="flex gap-3">
      <Checkbox
        id={id}
        checked={isKept}
        onCheckedChange={onChange}
        aria-describedby={`${id}-hint`}
        className="mt-0.5"
      />
      <div className="min-w-0">
        <label htmlFor={id} className="block font-medium text-sm">
          {label}
        </label>
        <p id={`${id}-hint`} className="text-muted-foreground text-xs">
          {hint}
        </p>
      </div>
    </div>
  );
}
