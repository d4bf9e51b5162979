/*
 * Renders the settings navigation with its search field, in a column or as a phone page. The query
 * decides the body: blank text shows the account card, the update and wallet tiles, the section
 * rows and the actions, while other text shows matching sections followed by matching single
 * settings. Choosing a result navigates, and a single setting also travels as settingsFocus in the
 * router state, which the settings shell reads to find and flash that row. The open state of the
 * account list lives here so that a search result can unfold it.
 */
import { Layers, Lightbulb, LogOut, type LucideIcon, Search, X } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { useActiveCall } from "@/entities/calls/activeCall";
import { useStreamAccess } from "@/entities/streams/access";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { homePath, profilePath, settingsPath } from "@/shared/lib/routes/paths";
import { InputGroup, InputGroupAddon, InputGroupInput } from "@/shared/ui/InputGroup";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useSettingsShellStore } from "@/shared/ui/settings/settingsShell";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { BuildInfoLine } from "@/widgets/settings-sections/BuildInfoLine";
import { SignOutDialog } from "@/widgets/settings-sections/SignOutDialog";
import { SectionStatusLine } from "./SectionStatusLine";
import { SettingsAccountCard } from "./SettingsAccountCard";
import { SettingsNavIcon, SettingsNavRow } from "./SettingsNavRow";
import { SettingsUpdateTile } from "./SettingsUpdateTile";
import { SettingsWalletTile } from "./SettingsWalletTile";
import {
  ADD_ACCOUNT,
  type RowHit,
  searchSettings,
  sectionFromPath,
  settingsSectionPath,
  wholeSectionPath,
} from "./sections";
import { useRestartHints } from "./useRestartHints";

/** "column": beside the settings. "page": all there is on the screen of a phone. */
export function SettingsNav({ variant = "column" }: { variant?: "column" | "page" }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const read = useSettingsShellStore((state) => state.active);
  // The section reported in the shell store wins over the one in the address, so the mark can
  // follow a reader through a column of sections without a navigation. The path decides when the
  // store has none.
  const activeId = read ?? sectionFromPath(pathname)?.id;
  const [query, setQuery] = useState("");
  // Kept above the card because the card unmounts during a search; the list is then still
  // unfolded, or still folded, once the query is cleared.
  const [areAccountsShown, setAreAccountsShown] = useState(false);
  const [isLeaving, setIsLeaving] = useState(false);
  const isInCall = useActiveCall() !== null;
  // Doubles as the click handler of the hints action; when it is falsy that action is left out.
  const restartHints = useRestartHints();
  const { isTeamAdmin } = useStreamAccess(useActiveWorkspaceId(), null);
  const isPage = variant === "page";
  // Recomputed on each render from the current query and translation. The variant, not the screen,
  // tells the search whether to treat this as a phone.
  const { sections, rows } = searchSettings(query, t, { isPhone: isPage, isDesktopApp: isDesktopApp() });

  // Adding an account has no page of its own to go to: it is done in the account card on this very
  // screen. For other hits the translated label is sent along, as that is the text shown on screen
  // in the current language.
  const openRow = ({ label, section }: RowHit) => {
    if (label === ADD_ACCOUNT) {
      // The card is not rendered while a query is present, so unfolding it without clearing the
      // field would show nothing.
      setQuery("");
      setAreAccountsShown(true);
    } else {
      void navigate(wholeSectionPath(section.id), { state: { settingsFocus: t(label) } });
    }
  };
  // Lets the keyboard act on the results without leaving the field.
  const onSearchKey = (event: KeyboardEvent) => {
    const [row] = rows;
    const [section] = sections;
    // The first Escape clears a filled field and has its default prevented; with an empty field
    // the event is left untouched for other handlers.
    if (event.key === "Escape" && query) {
      event.preventDefault();
      setQuery("");
    } else if (event.key === "Enter" && !event.nativeEvent.isComposing) {
      // A single setting is preferred to a section, although sections are listed first. With two
      // sections and one row found, Enter opens the row.
      if (row) openRow(row);
      else if (section) void navigate(wholeSectionPath(section.id));
    }
  };

  // Shared by the search results and the ordinary list, so both mark the open section and show its
  // status in the same way.
  const sectionRows = (shown: typeof sections) =>
    shown.map(({ id, title, Icon }) => (
      <SettingsNavRow
        key={id}
        title={t(title)}
        sub={<SectionStatusLine id={id} />}
        leading={
          <SettingsNavIcon>
            <Icon />
          </SettingsNavIcon>
        }
        active={id === activeId}
        onClick={() => void navigate(wholeSectionPath(id))}
      />
    ));

  // Builds a footer row without a subtitle, sized for touch on the phone page and compact in the
  // column.
  const action = (title: string, Icon: LucideIcon, onClick: () => void) => (
    <SettingsNavRow
      size={isPage ? "default" : "compact"}
      title={title}
      leading={
        <SettingsNavIcon small={!isPage}>
          <Icon />
        </SettingsNavIcon>
      }
      onClick={onClick}
    />
  );

  // The switch between results and the ordinary list looks at the trimmed query, so typing only
  // spaces keeps the ordinary list. Profile and wallet are filtered out of the section rows there
  // because the card and the tile already stand for them; in search results they appear as plain
  // rows. An active call is passed to the card as the reason for its lock. The sign-out dialog
  // sits outside the conditional body, so typing in the search does not unmount it.
  return (
    <nav
      aria-label={t("Разделы настроек")}
      className={mergeClassNames("flex h-full min-h-0 flex-col", isPage ? "overflow-y-auto" : "px-3 pb-3")}
    >
      {isPage ? (
        <MobilePageHeader title={t("Настройки")} showBack={false} />
      ) : (
        <div className="flex h-header shrink-0 items-center pl-3">
          <h1 className="min-w-0 flex-1 truncate font-semibold text-message">{t("Настройки")}</h1>
          <TooltipIconButton
            tooltip={t("Закрыть настройки")}
            className="size-9 rounded-full"
            onClick={() => void navigate(homePath())}
          >
            <X />
          </TooltipIconButton>
        </div>
      )}
      <div className={mergeClassNames("shrink-0 pb-2", isPage && "px-3")}>
        <InputGroup className="max-md:h-touch">
          <InputGroupAddon>
            <Search aria-hidden />
          </InputGroupAddon>
          <InputGroupInput
            aria-label={t("Поиск по настройкам")}
            placeholder={t("Поиск по настройкам")}
            autoComplete="off"
            value={query}
            onChange={({ target }) => setQuery(target.value)}
            onKeyDown={onSearchKey}
          />
        </InputGroup>
      </div>
      <div
        className={mergeClassNames(
          "flex flex-col p-2",
          isPage ? "pb-24" : "min-h-0 flex-1 overflow-y-auto rounded-2xl bg-card shadow-card",
        )}
      >
        {query.trim() ? (
          <>
            {sectionRows(sections)}
            {rows.length > 0 && (
              <h2 className="px-3 pt-3 pb-1 font-medium text-muted-foreground text-xs">{t("Настройки")}</h2>
            )}
            {rows.map((row) => (
              <SettingsNavRow
                key={row.label}
                title={t(row.label)}
                sub={t(row.section.title)}
                leading={
                  <SettingsNavIcon>
                    <row.section.Icon />
                  </SettingsNavIcon>
                }
                onClick={() => openRow(row)}
              />
            ))}
            {sections.length + rows.length === 0 && (
              <p role="status" className="wrap-anywhere px-3 py-6 text-center text-muted-foreground text-sm">
                {t("Ничего не нашлось по «{{query}}»", { query: query.trim() })}
              </p>
            )}
          </>
        ) : (
          <>
            <SettingsAccountCard
              active={activeId === "profile"}
              expanded={areAccountsShown}
              onToggle={() => setAreAccountsShown(!areAccountsShown)}
              onOpenProfile={() => void navigate(profilePath())}
              lockedReason={isInCall ? t("Завершите звонок, чтобы переключить аккаунт") : null}
            />
            <SettingsUpdateTile onOpen={() => void navigate(settingsSectionPath("app"))} />
            <SettingsWalletTile
              active={activeId === "wallet"}
              onOpen={() =>
                void navigate(isPage ? wholeSectionPath("wallet") : settingsSectionPath("wallet"))
              }
            />
            {sectionRows(sections.filter(({ id }) => id !== "profile" && id !== "wallet"))}
            <div className={isPage ? "pt-2" : "mt-auto pt-2"}>
              {restartHints && action(t("Подсказки по интерфейсу"), Lightbulb, restartHints)}
              {!isPage &&
                isTeamAdmin &&
                action(t("team.settings.title"), Layers, () => void navigate(settingsPath()))}
              {action(t("Выйти из аккаунта"), LogOut, () => setIsLeaving(true))}
              <BuildInfoLine />
            </div>
          </>
        )}
      </div>
      <SignOutDialog isOpen={isLeaving} onClose={() => setIsLeaving(false)} />
    </nav>
  );
}
