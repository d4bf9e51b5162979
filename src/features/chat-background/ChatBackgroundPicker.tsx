/*
 * Lets the user choose what lies behind one chat: a preset, a file of their own, its dimming and
 * whether it moves. One hook call gives both the setting and the functions that change it, and its
 * result is spread into the three parts, so they and the preview show the same setting. A preset
 * is applied directly, while a file must first pass a check and is then installed. The only state
 * kept here is whether a file is being taken.
 */
import { Film, Image } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { Switch } from "@/shared/ui/Switch";
import { BackgroundPresetTile } from "./BackgroundPresetTile";
import { BackgroundSourceButton } from "./BackgroundSourceButton";
import { ChatBackgroundPresetView } from "./ChatBackgroundPresetView";
import { ChatBackgroundView } from "./ChatBackgroundView";
import { CHAT_BACKGROUND_CATALOGUE } from "./catalogue";
import { canDecodeImage, probeVideoDuration } from "./fileChecks";
import {
  BACKGROUND_DIMMING_STEP,
  canAnimateBackground,
  hasBackgroundFile,
  MAX_BACKGROUND_DIMMING,
} from "./setting";
import { useChatBackground } from "./settingsStore";

/**
 * The parts take the hook's whole result as props, so what the store returns and what they may use
 * can't drift apart.
 */
type ChatBackground = ReturnType<typeof useChatBackground>;

/** Each choice shows in the chat at once. */
export function ChatBackgroundPicker({ threadId }: { threadId: string }) {
  const { t } = useI18n();
  const background = useChatBackground(threadId);
  const { settings } = background;
  // `isolate` on the preview confines the background's `-z-10` to that box: it goes behind the two
  // bubbles, but not behind whatever lies under the picker.
  return (
    <div className="grid gap-x-6 gap-y-4 min-[56.25rem]:grid-cols-[272px_1fr] min-[56.25rem]:grid-rows-[auto_1fr]">
      <div className="relative isolate flex h-[190px] flex-col justify-center gap-2.5 overflow-hidden rounded-[18px] px-3.5 text-sm ring-1 ring-border min-[56.25rem]:h-[300px]">
        <ChatBackgroundView settings={settings} className="-z-10" />
        <p className="self-start rounded-bubble bg-card px-3.5 py-2 shadow-xs">{t("Смотри какой фон")}</p>
        <p className="self-end rounded-bubble bg-primary px-3.5 py-2 text-primary-foreground shadow-xs">
          {t("Вот это по-нашему")}
        </p>
      </div>
      <div className="min-w-0 min-[56.25rem]:col-start-2 min-[56.25rem]:row-span-2 min-[56.25rem]:row-start-1">
        <PresetChoice {...background} />
        <OwnFileChoice {...background} />
      </div>
      <BackgroundOptions {...background} />
    </div>
  );
}

/**
 * The title serves twice, as the visible heading and as the name by which a screen reader
 * announces the section.
 */
const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="not-first:mt-4">
    <h3 className="mb-2.5 font-semibold text-2xs text-muted-foreground uppercase tracking-[0.04em]">
      {title}
    </h3>
    {children}
  </section>
);

function PresetChoice({ settings: { kind, isAnimated }, apply }: ChatBackground) {
  const { t } = useI18n();
  // The tiles paint their presets live and bypass ChatBackgroundView, so the system's wish for
  // less motion has to be applied here too.
  const isCalm = usePrefersReducedMotion();
  return (
    <Group title={t("Готовые")}>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(96px,1fr))] gap-3">
        <BackgroundPresetTile
          caption={t("Как в теме")}
          isSelected={kind.type === "theme"}
          onSelect={() => apply({ type: "theme" })}
        />
        {CHAT_BACKGROUND_CATALOGUE.map(({ id, nameKey }) => (
          <BackgroundPresetTile
            key={id}
            caption={t(nameKey)}
            isSelected={kind.type === "preset" && kind.id === id}
            onSelect={() => apply({ type: "preset", id })}
          >
            <ChatBackgroundPresetView presetId={id} isAnimated={isAnimated && !isCalm} />
          </BackgroundPresetTile>
        ))}
      </div>
    </Group>
  );
}

/** Seconds; nobody should have to cut the last half. */
const MAX_VIDEO_DURATION = 30.5;

/** Why it can't stand behind a chat. */
async function findFileFault(file: File, type: "image" | "video"): Promise<string | null> {
  // The faults are returned as keys for `t`, not yet translated. Null means that the file may be
  // installed.
  const unusable = "Не получилось взять этот файл.";
  if (type === "image") return (await canDecodeImage(file)) ? null : unusable;
  const duration = await probeVideoDuration(file);
  // Null has to be caught before the comparison: JavaScript takes `null > 30.5` as false, and a
  // video that can't be read would count as short enough.
  if (duration === null) return unusable;
  // A video of 30.4 s passes and one of 31 s is refused, though the message speaks of 30.
  return duration > MAX_VIDEO_DURATION ? "Видео слишком длинное — возьми до 30 секунд." : null;
}

function OwnFileChoice({ settings: { kind }, install }: ChatBackground) {
  const { t } = useI18n();
  // Shared by both buttons, so that no photo is offered for choice while a video is still being
  // checked, nor the other way round.
  const [isBusy, setBusy] = useState(false);
  const take = async (file: File, type: "image" | "video") => {
    setBusy(true);
    const fault = await findFileFault(file, type);
    // A file with a fault never reaches `install`, so the present background stays. `install` can
    // still refuse a file that passed the check, by resolving to false, and that ends in a toast
    // as well.
    if (fault) appToast.error(t(fault));
    else if (!(await install(file, type))) appToast.error(t("Не получилось взять этот файл."));
    setBusy(false);
  };
  return (
    <Group title={t("Свои")}>
      <div className="grid grid-cols-2 gap-3">
        <BackgroundSourceButton
          icon={Image}
          label={t("Фото")}
          accept="image/*"
          isActive={kind.type === "image"}
          disabled={isBusy}
          onFile={(file) => void take(file, "image")}
        />
        <BackgroundSourceButton
          icon={Film}
          label={t("Зацикленное видео")}
          accept="video/*"
          isActive={kind.type === "video"}
          disabled={isBusy}
          onFile={(file) => void take(file, "video")}
        />
      </div>
    </Group>
  );
}

/**
 * What is offered follows from the setting: dimming needs a file of the user's own, the switch a
 * background that can move, and the way back anything but the theme. The slider passes on
 * `valueAsNumber`, since `value` would be a string, and a stored dimming such as "0.5" in quotes
 * is not accepted when settings are parsed.
 */
function BackgroundOptions({ settings, setDimming, setAnimated, reset }: ChatBackground) {
  const { t } = useI18n();
  // Ties the label to its switch, and stays unique if two pickers are on one page.
  const id = useId();
  // Used only for the note. The switch goes on showing and changing the stored choice while the
  // system holds the movement back, so the choice takes effect again when the system allows
  // motion.
  const isCalm = usePrefersReducedMotion();
  const { kind, dimming, isAnimated } = settings;
  return (
    <div className="flex flex-col gap-3 text-muted-foreground text-xs">
      {hasBackgroundFile(settings) && (
        <label className="font-medium text-foreground text-sm">
          {t("Затемнение")}
          <input
            type="range"
            min={0}
            max={MAX_BACKGROUND_DIMMING}
            step={BACKGROUND_DIMMING_STEP}
            value={dimming}
            onChange={({ target }) => setDimming(target.valueAsNumber)}
            className="mt-1 block w-full rounded-full accent-primary outline-none focus-visible:focus-ring max-md:h-touch"
          />
        </label>
      )}
      {canAnimateBackground(settings) && (
        <div>
          <label
            htmlFor={id}
            className="flex items-center justify-between gap-3 font-medium text-foreground text-sm"
          >
            {t("Анимация")}
            <Switch id={id} checked={isAnimated} onCheckedChange={setAnimated} />
          </label>
          <p className="mt-0.5">{t("Медленное движение, замирает при выходе из чата.")}</p>
          {isCalm && isAnimated && (
            <p className="mt-1 text-foreground">
              {t("Сейчас движение остановлено: в настройках системы уменьшено движение.")}
            </p>
          )}
        </div>
      )}
      <div className="not-first:border-t not-first:pt-3">
        <p>{t("Фон хранится только на этом устройстве, у каждого аккаунта свой.")}</p>
        {kind.type === "video" && (
          <p className="mt-1">{t("Видео идёт без звука и замирает, когда выходишь из чата.")}</p>
        )}
      </div>
      {kind.type !== "theme" && (
        <Button variant="link" onClick={reset} className="mt-auto self-start px-0 max-md:h-touch">
          {t("Вернуть как в теме")}
        </Button>
      )}
    </div>
  );
}
