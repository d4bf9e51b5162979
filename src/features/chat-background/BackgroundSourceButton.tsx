/*
 * Puts a styled button in front of a hidden file input. A press clicks the input, which opens the
 * browser's chooser, and the file taken there goes up through `onFile`. No state is kept: whether
 * it is active or disabled is the parent's to say.
 */
import type { LucideIcon } from "lucide-react";
import { type ChangeEvent, useRef } from "react";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface BackgroundSourceButtonProps {
  icon: LucideIcon;
  label: string;
  /** The files that it offers, as in "image/*". */
  accept: string;
  isActive: boolean;
  disabled: boolean;
  onFile: (file: File) => void;
}

/** Takes a file of the user's own. */
export function BackgroundSourceButton({
  icon: Icon,
  label,
  accept,
  isActive,
  disabled,
  onFile,
}: BackgroundSourceButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const take = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Taken before the value is cleared, because clearing it empties `target.files` as well. A
    // chooser closed without a choice gives no file, and then the parent hears nothing.
    const file = target.files?.[0];
    // Or the same file, chosen again, would be no change.
    target.value = "";
    if (file) onFile(file);
  };
  return (
    <>
      <Button
        variant={isActive ? "default" : "outline"}
        aria-pressed={isActive}
        disabled={disabled}
        onClick={() => chooser.current?.click()}
        className={mergeClassNames("h-10 min-w-0 rounded-[14px] max-md:h-touch", disabled && "opacity-50")}
      >
        <Icon aria-hidden />
        <span className="truncate">{label}</span>
      </Button>
      <input ref={chooser} type="file" accept={accept} aria-label={label} hidden onChange={take} />
    </>
  );
}
