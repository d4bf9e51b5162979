import { File, Image, MessageCircle, UsersRound } from "lucide-react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { useIsMessageGone } from "@/entities/messages/goneMessages";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { highlightQueryTerms, renderSearchSnippet } from "@/features/search/highlight";
import { pickCatalogName } from "@/features/search/pickCatalogName";
import type {
  AppHit,
  ConversationHit,
  FileHit,
  MessageHit,
  PersonHit,
  SearchHit,
} from "@/features/search/records";
import { useUserCardActions } from "@/features/user-card/userCardActions";
import { formatFileSize } from "@/shared/lib/format/fileSize";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { ListTime } from "@/shared/ui/ListTime";
import { SearchOption } from "./SearchOption";

interface RowProps<Hit> {
  hit: Hit;
  index: number;
  /** What is highlighted in names. */
  query: string;
  /** Where it was found. */
  place: string | null;
  isActive: boolean;
  isDisabled: boolean;
  onOpen: () => void;
}

/** What was found, as its kind is shown. */
export function SearchHitRow({ hit, ...found }: RowProps<SearchHit>) {
  const { t } = useI18n();
  const isGone = useIsMessageGone(hit.messageId);
  const row = isGone ? { ...found, place: t("Сообщение недоступно"), isDisabled: true } : found;
  switch (hit.kind) {
    case "person":
      return <PersonRow hit={hit} {...row} />;
    case "message":
      return <MessageRow hit={hit} {...row} />;
    case "file":
      return <FileRow hit={hit} {...row} />;
    case "app":
      return <AppRow hit={hit} {...row} />;
    default:
      return <ConversationRow hit={hit} {...row} />;
  }
}

function ConversationRow({ hit, query, place, ...option }: RowProps<ConversationHit>) {
  const Icon = hit.kind === "stream" ? UsersRound : MessageCircle;
  const detail = hit.snippet ? renderSearchSnippet(hit.snippet, query) : hit.authorName;
  return (
    <SearchOption {...option} className="h-14">
      <IconTile>
        <Icon aria-hidden />
      </IconTile>
      <Lines title={highlightQueryTerms(hit.title, query)} time={hit.time}>
        <span className="flex items-baseline gap-2 text-muted-foreground text-ui">
          <span className="min-w-0 flex-1">
            <bdi className="block w-fit max-w-full truncate">{detail ?? place}</bdi>
          </span>
          {detail && place && (
            <span className="max-w-[45%] shrink-0 truncate text-faint-foreground text-tiny">{place}</span>
          )}
        </span>
      </Lines>
    </SearchOption>
  );
}

function MessageRow({ hit, query, place, ...option }: RowProps<MessageHit>) {
  const avatarUrl = useStore(teamMembersStore, ({ resolveMember }) => resolveMember(hit.authorId)?.avatarUrl);
  return (
    <SearchOption {...option} className="items-start py-2">
      <Avatar name={hit.title} src={avatarUrl} size="lg" />
      <Lines title={hit.title} time={hit.time}>
        {hit.snippet && (
          <span
            dir="auto"
            className="line-clamp-2 w-fit max-w-full text-muted-foreground text-ui [overflow-wrap:anywhere]"
          >
            {renderSearchSnippet(hit.snippet, query)}
          </span>
        )}
        <Place>{place}</Place>
      </Lines>
    </SearchOption>
  );
}

function FileRow({ hit, query, place, ...option }: RowProps<FileHit>) {
  const Icon = hit.isMedia ? Image : File;
  const details = [hit.size !== null && formatFileSize(hit.size), hit.authorNames].filter(Boolean);
  return (
    <SearchOption {...option} className="items-start py-2">
      <IconTile>
        <Icon aria-hidden />
      </IconTile>
      <Lines title={highlightQueryTerms(hit.title, query)} time={hit.time}>
        {details.length > 0 && (
          <span className="block truncate text-muted-foreground text-ui">{details.join(" · ")}</span>
        )}
        <Place>{place}</Place>
      </Lines>
    </SearchOption>
  );
}

function AppRow({ hit, query, place: _, ...option }: RowProps<AppHit>) {
  const { language } = useI18n();
  const { data: overview } = useTeamOverview(useActiveWorkspaceId());
  const catalogName = pickCatalogName(hit.catalogNames, query, language);
  return (
    <SearchOption {...option} className="h-14">
      <AppAvatar
        appId={hit.appId}
        avatarUrl={overview?.apps.find(({ id }) => id === hit.appId)?.avatarUrl}
        fallbackName={hit.title}
        className="size-10 rounded-xl"
        iconClassName="text-sm"
      />
      <Lines title={highlightQueryTerms(hit.title, query)} time={null}>
        {catalogName.toLowerCase() !== hit.title.toLowerCase() && (
          <span className="block truncate text-muted-foreground text-ui">
            {highlightQueryTerms(catalogName, query)}
          </span>
        )}
      </Lines>
    </SearchOption>
  );
}

function PersonRow({ hit, query, place: _, ...option }: RowProps<PersonHit>) {
  const { t } = useI18n();
  const { openChat } = useUserCardActions();
  const status = usePersonStatus(hit);
  const username = hit.username && `@${hit.username}`;
  return (
    <SearchOption {...option} className="h-14">
      <Avatar name={hit.title} src={hit.avatarUrl} size="lg" />
      <Lines title={highlightQueryTerms(hit.title, query)} time={null}>
        {(username || status) && (
          <span className="block truncate text-muted-foreground text-ui">
            {username && highlightQueryTerms(username, query)}
            {username && status && " · "}
            {status}
          </span>
        )}
      </Lines>
      {hit.canStartChat && openChat && (
        <span className="shrink-0 rounded-full bg-primary-soft px-2.5 py-1 font-medium text-primary text-xs">
          {t("Написать")}
        </span>
      )}
    </SearchOption>
  );
}

function usePersonStatus(hit: PersonHit): string | null {
  const { t } = useI18n();
  if (hit.isBlockedBy && !hit.path) return t("Написать нельзя");
  if (hit.isBlocked) return t("Заблокирован");
  if (hit.isDigital) return t("Приложение");
  if (hit.isInvited) return t("Ещё не входил");
  return hit.isMember ? null : t("Найден по username");
}

function IconTile({ children }: { children: ReactNode }) {
  return (
    <span className="flex size-10 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground [&_svg]:size-[18px]">
      {children}
    </span>
  );
}

/** `time`: epoch ms. */
function Lines({ title, time, children }: { title: ReactNode; time: number | null; children: ReactNode }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="flex items-baseline gap-2">
        <span className="min-w-0 flex-1 font-medium text-sm">
          <bdi className="block w-fit max-w-full truncate">{title}</bdi>
        </span>
        {time !== null && (
          <span className="shrink-0 text-muted-foreground text-tiny">
            <ListTime at={time} />
          </span>
        )}
      </span>
      {children}
    </span>
  );
}

const Place = ({ children }: { children: string | null }) =>
  children && <span className="block truncate text-faint-foreground text-tiny">{children}</span>;
