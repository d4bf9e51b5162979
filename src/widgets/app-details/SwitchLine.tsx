/*
 * Draws one labelled switch row; the label element wraps the switch, and all props but the label
 * text go straight to it.
 */
import { Switch } from "@/shared/ui/Switch";

interface SwitchLineProps {
  label: string;
  checked: boolean;
  disabled: boolean;
  onCheckedChange(checked: boolean): void;
}

export const SwitchLine = ({ label, ...control }: SwitchLineProps) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the switch is the control
  <label className="flex min-h-8 items-center gap-3 font-medium max-md:min-h-touch">
    <span className="flex-1">{label}</span>
    <Switch {...control} />
  </label>
);
