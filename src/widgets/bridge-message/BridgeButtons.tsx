import { LoaderCircle } from "lucide-react";
import { memo, useState } from "react";
import type { CardButton } from "@/entities/messages/outsideContent";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const VARIANTS = { primary: "default", secondary: "outline", danger: "destructive" } as const;

interface BridgeButtonsProps {
  buttons: readonly CardButton[];
  /** Gives what to tell the user when it didn't work. */
  onPress: (buttonId: string) => Promise<string | null>;
  className?: string;
}

/** The buttons of an app behind a bridge. It takes one press at a time. */
export const BridgeButtons = memo(function BridgeButtons({
  buttons,
  onPress,
  className,
}: BridgeButtonsProps) {
  const [pressedId, setPressedId] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  if (buttons.length === 0) return null;

  async function press(buttonId: string) {
    if (pressedId !== null) return;
    setPressedId(buttonId);
    setError(null);
    setError(await onPress(buttonId));
    setPressedId(null);
  }
  return (
    <div className={mergeClassNames("flex flex-wrap gap-2", className)}>
      {buttons.map(({ id, label, style }) => (
        <Button
          key={id}
          size="sm"
          variant={VARIANTS[style ?? "secondary"]}
          disabled={pressedId !== null}
          className="max-w-full max-md:h-9"
          onClick={() => void press(id)}
        >
          {pressedId === id && <LoaderCircle aria-hidden className="animate-spin" />}
          <span className="truncate">{label}</span>
        </Button>
      ))}
      {error && (
        <p role="alert" className="w-full text-destructive text-xs">
          {error}
        </p>
      )}
    </div>
  );
});
