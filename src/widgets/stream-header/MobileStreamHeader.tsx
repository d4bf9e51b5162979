import { ChevronDown, ChevronLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { conversationKey } from "@/entities/conversations/key";
import { streamRowId, useConversationRow } from "@/entities/conversations/rows";
import { useOverviewStream, useTeamStreamsOverview } from "@/entities/streams/chatLists";
import { useWayBackToResults } from "@/features/search/foundPages";
import { FilterSheetButton } from "@/features/stream-filters/FilterSheetButton";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { streamPath } from "@/shared/lib/routes/paths";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { StreamActionsMenu } from "./StreamActionsMenu";
import { StreamAvatar } from "./StreamAvatar";
import { StreamQuietMark } from "./StreamQuietMark";

interface MobileStreamHeaderProps {
  teamId: string;
  streamId: string;
  onBack: () => void;
  /** What the shown page has to set. */
  children?: ReactNode;
}

/** Heads the pages of a stream on phones, and leads to the other streams. */
export function MobileStreamHeader({ teamId, streamId, onBack, children }: MobileStreamHeaderProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const showResults = useWayBackToResults();
  const stream = useOverviewStream({ teamId, streamId });
  const streams = useTeamStreamsOverview(teamId).data;
  return (
    <header className="flex min-h-12 shrink-0 items-center gap-1 px-1">
      <button
        type="button"
        aria-label={t("Назад")}
        onClick={showResults ?? onBack}
        className="flex size-touch shrink-0 items-center justify-center rounded-xl text-primary outline-none focus-visible:focus-ring"
      >
        <ChevronLeft aria-hidden className="size-6 rtl:rotate-180" />
      </button>
      <h1 className="min-w-0 flex-1">
        <DropdownMenu>
          <DropdownMenuTrigger className="group flex h-touch max-w-full items-center gap-2 rounded-xl px-1.5 outline-none focus-visible:focus-ring">
            <StreamAvatar src={stream?.avatarUrl} name="" />
            <span className="truncate font-semibold text-lg">{stream?.title}</span>
            <StreamQuietMark teamId={teamId} streamId={streamId} />
            <ChevronDown
              aria-hidden
              className="size-4 shrink-0 text-muted-foreground transition-transform duration-panel group-data-popup-open:rotate-180"
            />
          </DropdownMenuTrigger>
          <DropdownMenuContent className="w-72 max-w-(--available-width)">
            <DropdownMenuRadioGroup
              value={streamId}
              onValueChange={(id: string) => void navigate(streamPath(id))}
            >
              <DropdownMenuLabel>{t("Команды")}</DropdownMenuLabel>
              {streams.map(({ id, title, avatarUrl }) => (
                <DropdownMenuRadioItem key={id} value={normalizeWireId(id)} closeOnClick>
                  <StreamAvatar src={avatarUrl} name="" />
                  <span className="min-w-0 flex-1 truncate">{title}</span>
                  <StreamUnread teamId={teamId} streamId={id} />
                </DropdownMenuRadioItem>
              ))}
            </DropdownMenuRadioGroup>
          </DropdownMenuContent>
        </DropdownMenu>
      </h1>
      {children}
      <FilterSheetButton teamId={teamId} streamId={streamId} />
      <StreamActionsMenu teamId={teamId} streamId={streamId} title={stream?.title ?? ""} />
    </header>
  );
}

function StreamUnread({ teamId, streamId }: { teamId: string; streamId: string }) {
  const key = conversationKey(teamId, streamRowId(streamId));
  return <UnreadBadge count={useConversationRow(key, ({ unread }) => unread)} />;
}
