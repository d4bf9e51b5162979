import { BellOff, BellRing, ChevronRight } from "lucide-react";
import { type ComponentProps, type ReactElement, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuSeparator } from "@/shared/ui/ContextMenu";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { MutePresets, useMuteView } from "./MutePresets";
import { MuteUntilPanel } from "./MuteUntilPanel";
import { muteUntilLabel, muteUntilShortLabel, useMuteState } from "./mute";
import { PopoverRow } from "./PopoverRow";

interface MuteUntilPopoverProps {
  mutedUntil: number | null;
  /** Null for sound at once. */
  onChange(mutedUntil: number | null): void;
  disabled?: boolean;
  children: ReactElement;
}

/** Beside its trigger: for how long the conversation keeps silent. */
function MuteUntilPopover({ mutedUntil, onChange, disabled, children }: MuteUntilPopoverProps) {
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
            <MutePresets Row={PresetRow} onMute={change} onPickTime={pickTime} isBack={isBack} />
          </div>
        )}
      </PopoverContent>
    </Popover>
  );
}

/** Only menus can stay open after a press. */
const PresetRow = ({ closeOnClick: _, ...rest }: ComponentProps<"button"> & { closeOnClick?: boolean }) => (
  <PopoverRow {...rest} />
);

interface MuteUntilMenuProps extends Omit<MuteUntilPopoverProps, "children"> {
  /** Tells the end of the silence apart, at the end of the row. */
  hasEndApart?: boolean;
}

/** The popover behind a row of settings, which tells how long the silence lasts. */
export function MuteUntilMenu({ hasEndApart = false, ...popover }: MuteUntilMenuProps) {
  const { t } = useI18n();
  const isMuted = useMuteState(popover.mutedUntil);
  const mutedUntil = isMuted ? popover.mutedUntil : null;
  return (
    <MuteUntilPopover {...popover}>
      <PopoverRow className={`gap-2.5 ${isMuted ? "bg-primary-soft [&_svg]:text-primary" : ""}`}>
        <BellOff aria-hidden />
        <span className="flex-1">
          {mutedUntil !== null && !hasEndApart ? muteUntilLabel(mutedUntil) : t("Без звука")}
        </span>
        {mutedUntil !== null && hasEndApart && (
          <span className="text-muted-foreground text-xs">{muteUntilShortLabel(mutedUntil)}</span>
        )}
        <ChevronRight aria-hidden className="rtl:rotate-180" />
      </PopoverRow>
    </MuteUntilPopover>
  );
}
