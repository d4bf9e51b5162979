import { mergeClassNames } from "../mergeClassNames";
import { Switch } from "../Switch";

interface SwitchRowProps {
  label: string;
  checked: boolean;
  onCheckedChange(checked: boolean): void;
  disabled?: boolean;
}

/** A setting that is on or off; the whole row toggles it. */
export function SwitchRow({ label, checked, onCheckedChange, disabled = false }: SwitchRowProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is the control
    <label
      className={mergeClassNames(
        "flex min-h-9 items-center justify-between gap-3 rounded-lg px-2 text-sm",
        disabled ? "text-muted-foreground" : "cursor-pointer hover:bg-accent",
      )}
    >
      <span className="min-w-0">{label}</span>
      <Switch checked={checked} onCheckedChange={onCheckedChange} disabled={disabled} />
    </label>
  );
}
