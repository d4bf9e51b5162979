import { useCallback, useEffect, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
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
}

/** All sections under each other. */
export function SectionFeed({ sectionId, visit, isRowSought }: SectionFeedProps) {
  const { t } = useI18n();
  const active = useSettingsShellStore((state) => state.active);
  const [follower, setFollower] = useState<SectionFollower | null>(null);
  const feedRef = useCallback((feed: HTMLElement | null) => {
    if (!feed) return;
    const started = followSections(feed);
    setFollower(started);
    return started.stop;
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each visit goes to the section
  useEffect(() => follower?.open(sectionId, isRowSought), [follower, sectionId, visit, isRowSought]);

  return (
    <div ref={feedRef} className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-2xl flex-col gap-12 px-6 pt-2 pb-16">
        {SETTINGS_SECTIONS.map(({ id, title }) => (
          <section key={id} data-settings-section={id} aria-labelledby={`settings-${id}`}>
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
            <SettingsSectionTitleContext value={t(title)}>
              <SettingsSectionBody id={id} isRead={id === active} />
            </SettingsSectionTitleContext>
          </section>
        ))}
        <DeleteAccountButton />
      </div>
    </div>
  );
}
