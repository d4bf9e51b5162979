import { BellOff, BellRing, ChevronRight } from "lucide-react";
import { type ComponentProps, type ReactElement, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuSeparator } from "@/shared/ui/ContextMenu";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { MutePresets, useMuteView } from "./MutePresets";
import { MuteUntilPanel } from "./MuteUntilPanel";
import { muteUntilLabel, useMuteState } from "./mute";

interface MuteUntilPopoverProps {
  mutedUntil: number | null;
  /** Null for sound at once. */
  onChange(mutedUntil: number | null): void;
  disabled?: boolean;
  children: ReactElement;
}

/** Beside its trigger: for how long the conversation keeps silent. */
export function MuteUntilPopover({ mutedUntil, onChange, disabled, children }: MuteUntilPopoverProps) {
  const { t } = useI18n();
  const isMuted = useMuteState(mutedUntil);
  const [isOpen, setOpen] = useState(false);
  const { isPickingTime, isBack, pickTime, goBack, reset } = useMuteView();
  const change = (time: number | null) => {
    setOpen(false);
    onChange(time);
  };
  return (
    <Popover
      open={isOpen}
      onOpenChange={(open) => {
        if (open) reset();
        setOpen(open);
      }}
    >
      <PopoverTrigger disabled={disabled} render={children} />
      <PopoverContent
        side="inline-end"
        align="start"
        className="w-fit gap-0 p-1.5"
        aria-label={t("Без звука")}
      >
        {isPickingTime ? (
          <MuteUntilPanel mutedUntil={mutedUntil} onBack={goBack} onSubmit={change} />
        ) : (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, these are buttons
          <div role="group" aria-label={t("Срок тишины")}>
            {isMuted && mutedUntil !== null && (
              <>
                <p className="px-2 py-1 text-muted-foreground text-xs">{muteUntilLabel(mutedUntil)}</p>
                <PopoverRow onClick={() => change(null)}>
                  <BellRing aria-hidden />
                  {t("Включить звук")}
                </PopoverRow>
                <ContextMenuSeparator />
              </>
            )}
            <MutePresets Row={PopoverRow} onMute={change} onPickTime={pickTime} isBack={isBack} />
          </div>
        )}
      </PopoverContent>
    </Popover>
  );
}

const ROW_CLASS =
  "flex min-h-8 w-full items-center gap-2 rounded-md px-2 text-start text-sm outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring disabled:pointer-events-none disabled:opacity-45 max-md:min-h-touch [&_svg]:size-4 [&_svg]:text-muted-foreground";

function PopoverRow({ closeOnClick: _, ...rest }: ComponentProps<"button"> & { closeOnClick?: boolean }) {
  return <button type="button" {...rest} className={ROW_CLASS} />;
}

/** The popover behind a row of settings, which tells how long the silence lasts. */
export function MuteUntilMenu(props: Omit<MuteUntilPopoverProps, "children">) {
  const { t } = useI18n();
  const isMuted = useMuteState(props.mutedUntil);
  return (
    <MuteUntilPopover {...props}>
      <button
        type="button"
        className={mergeClassNames(ROW_CLASS, "gap-2.5", isMuted && "bg-primary-soft [&_svg]:text-primary")}
      >
        <BellOff aria-hidden />
        <span className="flex-1">
          {isMuted && props.mutedUntil !== null ? muteUntilLabel(props.mutedUntil) : t("Без звука")}
        </span>
        <ChevronRight aria-hidden className="rtl:rotate-180" />
      </button>
    </MuteUntilPopover>
  );
}
