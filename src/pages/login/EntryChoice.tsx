import { ChevronRight, Globe } from "lucide-react";
import { focusOnShow } from "@/features/sign-in/focusOnShow";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsCoarsePointer } from "@/shared/lib/platform/mediaQueries";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AppLinkContent, TILE_ACTION_CLASS, TILE_CLASS } from "./AppLinkContent";
import { AppLinkTile } from "./AppLinkTile";
import { appDownloadLinks } from "./appLinks";

interface EntryChoiceProps {
  onOpenWeb: () => void;
  autoFocusWeb: boolean;
}

export function EntryChoice({ onOpenWeb, autoFocusWeb }: EntryChoiceProps) {
  const { t } = useI18n();
  const isTouch = useIsCoarsePointer();
  const web = { icon: Globe, caption: t("В браузере"), name: t("Веб") };

  return (
    <>
      <h1 className="mb-7 text-balance text-center font-semibold text-xl">
        {t("Самый мощный мессенджер, какой ты можешь себе представить")}
      </h1>
      <div className="flex flex-col gap-2">
        <button
          ref={autoFocusWeb ? focusOnShow : undefined}
          type="button"
          aria-label={`${web.name}, ${web.caption}`}
          className={mergeClassNames(
            TILE_CLASS,
            TILE_ACTION_CLASS,
            "flex-none rounded-xl focus-visible:focus-field",
          )}
          onClick={(event) => {
            onOpenWeb();
            ignoreSecondPress(event);
          }}
        >
          <AppLinkContent link={web} trailIcon={ChevronRight} />
        </button>
        {appDownloadLinks().map((link) => (
          <AppLinkTile key={link.name} link={link} isTouch={isTouch} qrSide="right" />
        ))}
      </div>
    </>
  );
}
