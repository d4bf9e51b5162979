/*
 * Frames the viewer's settings pages with navigation and a header on wide layouts, or a page
 * header on mobile ones. The path picks a section, and the section then decides between the feed
 * and the routed page in the outlet. Title and layout reach the content through a context, while
 * the feed's current section comes back through the shell store. A row named in the router state
 * by the settings search is looked for in the rendered content after each navigation until it is
 * found or the attempts run out.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { Outlet, useLocation } from "react-router";
import { useSearchElsewhere } from "@/features/search/useSearchElsewhere";
import { offers } from "@/shared/config/contours";
import { useEscapeTo } from "@/shared/lib/hotkeys/useEscapeTo";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { isPathInside } from "@/shared/lib/routes/parsers";
import { homePath, settingsPath } from "@/shared/lib/routes/paths";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { asFilledText, asRecord } from "@/shared/lib/wire/fields";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BackHeading } from "@/shared/ui/settings/BackHeading";
import { EscapeHint } from "@/shared/ui/settings/EscapeHint";
import { flashSettingsRow } from "@/shared/ui/settings/flashSettingsRow";
import { SettingsLayoutContext, useSettingsShellStore } from "@/shared/ui/settings/settingsShell";
import { workspaceGridClass } from "@/widgets/workspace-layout/workspaceGrid";
import { SectionFeed } from "./SectionFeed";
import { SettingsNav } from "./SettingsNav";
import {
  findSection,
  hasPhonePage,
  sectionAmongOthers,
  settingsSectionPath,
  settingsTitleForPath,
} from "./sections";

/**
 * Together with the delay below this bounds the search for a row: 20 attempts at 100 ms each give
 * up after about two seconds.
 */
const ROW_ATTEMPTS = 20;
const ROW_ATTEMPT_MS = 100;

/** Around the viewer's own settings: all in one column beside their navigation, or each a page on phones. */
export default function SettingsShell() {
  useSearchElsewhere();
  // With workspaces on offer this adds no frame of its own and hands the whole area to the child
  // route.
  return offers("workspaces") ? <Outlet /> : <Frame />;
}

/** One tree at every width: a phone that is turned keeps what is typed. */
function Frame() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  // Used below in place of the current width, so that narrowing the window does not swap a feed
  // that is already up for the routed page and lose what was typed in it.
  const hasBeenWide = useHasBeen(!isMobile);
  const { pathname, key } = useLocation();
  const section = sectionAmongOthers(pathname);
  const soughtRow = useSoughtRow();
  // While the title is not pinned this is null, so the wide header of a section stays blank
  // instead of repeating a heading that is still in view.
  const read = useSettingsShellStore((state) => (state.titlePinned ? state.active : null));
  // In the wide feed the title follows the section being read; on mobile, or on a page outside the
  // feed, it follows the address.
  const title = section && !isMobile ? findSection(read)?.title : settingsTitleForPath(pathname);
  const back = useWayBack();
  // Escape takes the same way as the back heading when there is one, and otherwise leaves for
  // home. It is switched off in the mobile layout.
  useEscapeTo(back?.backTo ?? homePath(), !isMobile);

  return (
    <SettingsLayoutContext value={{ title: title ? t(title) : null, layout: isMobile ? "page" : "column" }}>
      <div className={mergeClassNames("h-full", !isMobile && workspaceGridClass())}>
        {!isMobile && <SettingsNav />}
        <Content>
          {isMobile ? (
            <MobilePageHeader
              title={t(title ?? "Настройки")}
              backTo={isUnderWallet(pathname) ? walletPath() : settingsPath()}
            />
          ) : (
            <header className="flex h-header shrink-0 items-center px-6">
              {back ? (
                <div className="mx-auto flex w-full max-w-190 items-center gap-3">
                  <BackHeading title={t(title ?? "Кошелёк")} {...back} />
                </div>
              ) : (
                <div aria-live="polite" className="mx-auto w-full max-w-2xl px-1">
                  {title && (
                    <span
                      key={title}
                      className="block font-semibold text-base transition duration-panel ease-out motion-safe:starting:translate-y-2.5 starting:opacity-0"
                    >
                      {t(title)}
                    </span>
                  )}
                </div>
              )}
              {!back && <EscapeHint>{t("закрыть")}</EscapeHint>}
            </header>
          )}
          {section && (hasBeenWide || hasPhonePage(section)) ? (
            <SectionFeed
              sectionId={section.id}
              visit={key}
              isRowSought={soughtRow !== null}
              hasAll={hasBeenWide}
            />
          ) : (
            <Outlet />
          )}
        </Content>
      </div>
    </SettingsLayoutContext>
  );
}

/** The wallet's pages lie under it, and it under the settings. */
const isUnderWallet = (path: string) => /^\/billing\/./.test(path);

/**
 * The deeper case must be tested first, because a page under the wallet also lies inside the
 * wallet's path. For example /billing/history leads back to the wallet, while /billing itself does
 * not match the pattern and leads back to the settings. Elsewhere the result is null, and the
 * header shows the section title and the Escape hint instead.
 */
function useWayBack() {
  const { t } = useI18n();
  const { pathname } = useLocation();
  if (isUnderWallet(pathname)) return { backTo: walletPath(), backLabel: t("Назад в кошелёк") };
  return isPathInside(pathname, walletPath())
    ? { backTo: settingsSectionPath("wallet"), backLabel: t("Назад в настройки") }
    : null;
}

/**
 * Holds the element in which the sought row is looked up, so a match in the navigation beside it
 * is not considered.
 */
function Content({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  const { key } = useLocation();
  const soughtRow = useSoughtRow();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the same row can be sought again
  useEffect(() => {
    // An ordinary navigation carries no row, so no timer is started.
    if (!soughtRow) return;
    let attempts = 0;
    // What the section shows may still load.
    const timer = setInterval(() => {
      attempts++;
      // The ref is read anew at each tick, and a successful flash stops the timer, so the row is
      // not flashed again for the same visit.
      const isFound = content.current !== null && flashSettingsRow(content.current, soughtRow);
      if (isFound || attempts === ROW_ATTEMPTS) clearInterval(timer);
    }, ROW_ATTEMPT_MS);
    // Runs on unmount and before the effect starts over. As key differs for each navigation,
    // seeking the same row twice ends the old timer and begins a fresh count.
    return () => clearInterval(timer);
  }, [soughtRow, key]);

  return (
    <div ref={content} className="relative flex h-full min-h-0 min-w-0 flex-col">
      {children}
    </div>
  );
}

/** The search of the settings names it in the navigation. */
const useSoughtRow = () => asFilledText(asRecord(useLocation().state)?.settingsFocus);
