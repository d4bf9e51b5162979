import { ChevronDown } from "lucide-react";
import { useOverviewStream } from "@/entities/streams/chatLists";
import { useStreamMembers } from "@/entities/streams/queries";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { StreamAvatar } from "./StreamAvatar";
import { StreamQuietMark } from "./StreamQuietMark";

interface StreamLabelProps {
  teamId: string;
  streamId: string;
  isOpen?: boolean;
}

/** On the button of a stream's menu, and at the top of that menu. */
export function StreamLabel({ teamId, streamId, isOpen = false }: StreamLabelProps) {
  const { title = "", avatarUrl } = useOverviewStream({ teamId, streamId }) ?? {};
  const { data, isLoading } = useStreamMembers(teamId, streamId);
  const memberCount = data?.users.length;
  return (
    <>
      <StreamAvatar src={avatarUrl} name={title} />
      <span className="flex min-w-0 flex-col text-start">
        <span className="flex items-center gap-1.5">
          <span title={title} className="truncate font-semibold text-sm leading-[18px]">
            {title}
          </span>
          <StreamQuietMark teamId={teamId} streamId={streamId} />
        </span>
        {memberCount ? (
          <span className="truncate text-muted-foreground text-xs">
            {formatParticipantCount(memberCount)}
          </span>
        ) : (
          isLoading && <SkeletonLine size="xs" className="w-20" />
        )}
      </span>
      <ChevronDown
        aria-hidden
        className={`size-4 shrink-0 text-muted-foreground ${isOpen ? "rotate-180" : ""}`}
      />
    </>
  );
}
