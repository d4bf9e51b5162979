import { Layers, Plus, X } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { useTeamStreamsQuery } from "@/entities/streams/chatLists";
import { useAdministeredStreamIds } from "@/entities/streams/queries";
import { findRow } from "@/entities/team-overview/rows";
import type { ThreadStreamRef } from "@/entities/threads/records";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { streamChatPath } from "@/shared/lib/routes/paths";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/shared/ui/DropdownMenu";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { StreamChoice } from "./StreamChoice";
import { useThreadStreamMembership } from "./useThreadStreamMembership";

const NONE: ThreadStreamRef[] = [];

/** The streams on whose boards the open chat stands. Not shown while there is one, and no other to add. */
export function ThreadStreamsBlock() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const thread = useThreadData(({ about }) => about);
  const relationStreams = useThreadData(({ relations }) => relations?.streams) ?? [];
  const { id: threadId, teamId = "", streamId = null } = thread;
  const streams = useThreadData(({ about }) => about.details?.streams) ?? NONE;
  const administered = useAdministeredStreamIds(teamId);
  const ownStreams = useTeamStreamsQuery(teamId).data;
  const membership = useThreadStreamMembership({ teamId, threadId, routeStreamId: streamId, streams });
  const [removed, setRemoved] = useState<ThreadStreamRef | null>(null);
  const [isAsking, setAsking] = useState(false);

  const candidates = relationStreams.filter(
    ({ id }) => administered.has(id) && !streams.some((stream) => stream.id === id),
  );
  const canAdd = candidates.length > 0 && streams.some(({ id }) => administered.has(id));
  if (streams.length < 2 && !canAdd) return null;
  return (
    <section aria-label={t("Команды")}>
      <PanelSectionHeader
        icon={Layers}
        title={t("Команды")}
        count={streams.length}
        actions={
          canAdd && (
            <DropdownMenu>
              <DropdownMenuTrigger
                disabled={membership.isAdding}
                render={
                  <TooltipIconButton
                    size="icon-xs"
                    tooltip={t("Добавить в команду")}
                    className="text-muted-foreground max-md:size-touch"
                  />
                }
              >
                <Plus aria-hidden className="size-4" />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                <StreamChoice
                  teamId={teamId}
                  caption={t("Добавить чат в команду")}
                  streams={candidates}
                  onPick={(stream, statusId) =>
                    membership.addToStream({ streamId: stream.id, streamName: stream.title, statusId })
                  }
                />
              </DropdownMenuContent>
            </DropdownMenu>
          )
        }
      />
      <ul className="flex flex-col">
        {streams.map((stream) => {
          const isCurrent = stream.id === streamId;
          // Another one that the viewer isn't in is closed to him.
          const isOpen = isCurrent || findRow(ownStreams, stream.id) !== undefined;
          const name = stream.name || t("Команда");
          const about = (
            <>
              <span className="block truncate font-medium text-ui">{name}</span>
              <span className="block truncate text-muted-foreground text-xs">
                {stream.status?.name || t("Без статуса")}
              </span>
            </>
          );
          return (
            <li
              key={stream.id}
              className={mergeClassNames(
                "group/row -mx-2 flex min-h-11 items-center rounded-lg",
                isCurrent ? "bg-primary-soft" : isOpen && "hover:bg-accent",
              )}
            >
              {isOpen ? (
                <button
                  type="button"
                  aria-current={isCurrent ? "page" : undefined}
                  onClick={() => !isCurrent && void navigate(streamChatPath(stream.id, threadId))}
                  className="min-w-0 flex-1 self-stretch rounded-lg px-2 text-start outline-none focus-visible:focus-ring aria-[current]:cursor-default"
                >
                  {about}
                </button>
              ) : (
                <div className="min-w-0 flex-1 px-2">{about}</div>
              )}
              {administered.has(stream.id) && (
                <button
                  type="button"
                  aria-label={t("Убрать из команды «{{stream}}»", { stream: name })}
                  title={t("Убрать из команды")}
                  disabled={membership.isRemoving}
                  onClick={() => {
                    setRemoved(stream);
                    setAsking(true);
                  }}
                  className="me-1 flex size-7 shrink-0 items-center justify-center rounded-md row-action text-muted-foreground outline-none hover:text-foreground focus-visible:focus-ring max-md:size-touch"
                >
                  <X aria-hidden className="size-4" />
                </button>
              )}
            </li>
          );
        })}
      </ul>
      <ConfirmDialog
        isOpen={isAsking}
        title={t("Убрать чат из команды «{{stream}}»?", { stream: removed?.name || t("Команда") })}
        description={t(
          "Чат пропадёт с доски этой команды. Участники, которых нет в других командах чата, станут его гостями.",
        )}
        confirmLabel={t("Убрать")}
        onCancel={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false);
          if (removed) membership.removeFromStream(removed.id);
        }}
      />
    </section>
  );
}
