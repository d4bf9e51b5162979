/*
 * Lays out the settings sections in one scrolling feed and brings the requested one into view. On
 * wide screens a follower made by followSections is attached to the feed and told which section to
 * open. On phones there is no follower: one section is visible and the others are hidden or not
 * built at all.
 */
import { useCallback, useEffect, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SettingsSectionTitleContext, useSettingsShellStore } from "@/shared/ui/settings/settingsShell";
import { DeleteAccountButton } from "@/widgets/settings-sections/DeleteAccountButton";
import { SettingsSectionBody } from "@/widgets/settings-sections/SettingsSectionBody";
import { followSections, type SectionFollower } from "./followSections";
import { SETTINGS_SECTIONS } from "./sections";

interface SectionFeedProps {
  sectionId: string;
  /** Another one for each visit, so that the open section can be gone to again. */
  visit: string;
  isRowSought: boolean;
  /** Phones build only the section that they show, unless the others are there already and may hold something typed. */
  hasAll: boolean;
}

/** All sections under each other; on phones one of them. */
export function SectionFeed({ sectionId, visit, isRowSought, hasAll }: SectionFeedProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const active = useSettingsShellStore((state) => state.active);
  // On phones the section from the props is the one being read; elsewhere it is the active one
  // from the shell store.
  const readId = isMobile ? sectionId : active;
  // Kept in state and not in a ref, so that the effect below runs again once the follower exists.
  const [follower, setFollower] = useState<SectionFollower | null>(null);
  const feedRef = useCallback(
    (feed: HTMLElement | null) => {
      // A change of layout gives the callback a new identity, so React runs the old cleanup and
      // calls it anew. That is how the follower stops on the way to the phone layout and starts on
      // the way back.
      if (!feed || isMobile) return;
      const started = followSections(feed);
      setFollower(started);
      return () => {
        started.stop();
        setFollower(null);
      };
    },
    [isMobile],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each visit goes to the section
  useEffect(() => follower?.open(sectionId, isRowSought), [follower, sectionId, visit, isRowSought]);

  // With hasAll on phones, the other sections are mounted but carry the hidden attribute, so their
  // inputs keep their state. Phones have no headings here; the title goes to the section body
  // through the context instead, and wide screens pass null there to avoid a second title. The
  // button for deleting the account ends the feed, on phones just under the profile.
  return (
    <div ref={feedRef} className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex flex-col gap-4 px-3 pt-2 pb-24 md:max-w-2xl md:gap-12 md:px-6 md:pb-16">
        {SETTINGS_SECTIONS.filter(({ id }) => hasAll || id === sectionId).map(({ id, title }) => (
          <section
            key={id}
            hidden={isMobile && id !== sectionId}
            data-settings-section={id}
            aria-labelledby={isMobile ? undefined : `settings-${id}`}
          >
            {!isMobile && (
              <div className={id === "profile" ? "sr-only" : "mb-3 flex items-center gap-4 px-1"}>
                <h2 id={`settings-${id}`} className="font-semibold text-lg">
                  {t(title)}
                </h2>
                <span
                  aria-hidden
                  className={mergeClassNames(
                    "h-px flex-1 transition-colors duration-panel",
                    id === active ? "bg-primary" : "bg-border",
                  )}
                />
              </div>
            )}
            <SettingsSectionTitleContext value={isMobile ? null : t(title)}>
              <SettingsSectionBody id={id} isRead={id === readId} />
            </SettingsSectionTitleContext>
          </section>
        ))}
        {(!isMobile || sectionId === "profile") && <DeleteAccountButton />}
      </div>
    </div>
  );
}
