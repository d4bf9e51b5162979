/*
 * Renders the links to the profile's sections, as a row of chips on mobile and as a column of
 * buttons elsewhere, and marks the one being read. A hook at the end holds that mark: a click sets
 * it at once and scrolls there, and an intersection observer moves it once the reader scrolls by
 * his own input. The sections themselves are rendered elsewhere on the page and are found by
 * element id.
 */
import { Fragment, useEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { NAV_ITEM_ACTIVE_CLASS, NAV_ITEM_BASE_CLASS, NAV_ITEM_IDLE_CLASS } from "@/shared/ui/navRow";
import { Chip } from "@/shared/ui/pickers/Chip";
import { PROFILE_SECTIONS } from "./profileSections";

/** By which the reader scrolls himself. */
const OWN_SCROLLING = ["wheel", "touchstart", "pointerdown", "keydown"];

/** Leads through the viewer's profile, and tells which part of it is read. */
export function ProfileSectionNav() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { readId, show } = useReadSection();
  // Destructive sections get no chip here. The column below does list them, but without marking
  // them as current.
  if (isMobile) {
    return (
      <nav aria-label={t("Профиль")} className="no-scrollbar flex shrink-0 gap-1.5 overflow-x-auto px-3 py-2">
        {PROFILE_SECTIONS.filter(({ isDestructive }) => !isDestructive).map(({ id, label }) => (
          <Chip key={id} label={t(label)} isActive={id === readId} onSelect={() => show(id)} />
        ))}
      </nav>
    );
  }
  return (
    <nav aria-label={t("Профиль")} className="flex min-h-0 flex-1 flex-col gap-0.5 overflow-y-auto p-2">
      {PROFILE_SECTIONS.map(({ id, label, Icon, heading, isDestructive }) => (
        <Fragment key={id}>
          {heading && (
            <p className="px-2 pt-2 pb-1 font-medium text-muted-foreground text-xs">{t(heading)}</p>
          )}
          <button
            type="button"
            aria-current={id === readId && !isDestructive ? "location" : undefined}
            onClick={() => show(id)}
            className={mergeClassNames(
              NAV_ITEM_BASE_CLASS,
              "h-9 shrink-0 text-sm",
              id === readId && !isDestructive ? NAV_ITEM_ACTIVE_CLASS : NAV_ITEM_IDLE_CLASS,
              isDestructive && "mt-2 text-destructive",
            )}
          >
            <Icon aria-hidden className="size-4" />
            {t(label)}
          </button>
        </Fragment>
      ))}
    </nav>
  );
}

/**
 * The one that came last to the upper half of the page. Until the reader scrolls it is the one that was asked for, the
 * first at first: not all of them get there.
 */
function useReadSection() {
  const [readId, setReadId] = useState(PROFILE_SECTIONS[0]?.id);
  // A ref, because the observer and the listeners are set up once and must see the present value;
  // a change of it needs no render.
  const isAskedFor = useRef(true);
  useEffect(() => {
    // A section without an element on the page is dropped. The lookup runs once, after mounting,
    // so an element added later isn't observed.
    const sections = PROFILE_SECTIONS.flatMap(({ id }) => document.getElementById(id) ?? []);
    // The margins leave a band from 20% to 40% of the window's height: in one of 1000 px, from 200
    // to 400 px.
    const observer = new IntersectionObserver(
      (entries) => {
        // Entries hold just the sections whose state changed. One that leaves the band is ignored,
        // so the mark stays until another enters.
        const entered = entries.find(({ isIntersecting }) => isIntersecting);
        if (entered && !isAskedFor.current) setReadId(entered.target.id);
      },
      { rootMargin: "-20% 0px -60% 0px" },
    );
    for (const section of sections) observer.observe(section);
    const release = () => {
      isAskedFor.current = false;
    };
    const leaving = new AbortController();
    // Capture lets the window hear the input even if an element below stops it.
    for (const input of OWN_SCROLLING) {
      window.addEventListener(input, release, { passive: true, capture: true, signal: leaving.signal });
    }
    return () => {
      observer.disconnect();
      leaving.abort();
    };
  }, []);
  // The pointerdown or keydown behind this click has already cleared the flag, so it is set again
  // before scrolling. Otherwise the sections passed on the way would take the mark.
  const show = (id: string) => {
    isAskedFor.current = true;
    setReadId(id);
    document.getElementById(id)?.scrollIntoView({ behavior: "smooth", block: "center" });
  };
  return { readId, show };
}
