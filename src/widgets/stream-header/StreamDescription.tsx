import { Crown, Shield, Users } from "lucide-react";
import { useStore } from "zustand";
import { useOverviewStream } from "@/entities/streams/chatLists";
import { type StreamMember, useLiveDescription, useStreamDescription } from "@/entities/streams/description";
import { usePersonIdOf } from "@/entities/team-overview/memberIds";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { UserCardTrigger } from "@/features/user-card/UserCardTrigger";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { DescriptionSkeleton } from "@/shared/ui/placeholders/DescriptionSkeleton";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";

interface StreamDescriptionProps {
  teamId: string;
  streamId: string;
}

/** What a stream is for, and who is in it. */
export default function StreamDescription({ teamId, streamId }: StreamDescriptionProps) {
  const { t } = useI18n();
  useLiveDescription(teamId, streamId);
  const title = useOverviewStream({ teamId, streamId })?.title;
  const { data, isError, isPaused, refetch } = useStreamDescription(teamId, streamId);
  if (!data) {
    if (isError) {
      return (
        <LoadErrorState
          className="h-full"
          title={t("Не удалось загрузить описание команды")}
          onRetry={() => void refetch()}
        />
      );
    }
    return isPaused ? <OfflineNotice className="h-full" /> : <DescriptionSkeleton title={title} />;
  }
  const { description, members } = data;
  return (
    <div className="@container h-full overflow-y-auto">
      <div className="grid grid-cols-1 @4xl:grid-cols-[minmax(0,1fr)_320px] gap-x-10 gap-y-6 p-6 @4xl:p-10">
        <article className="min-w-0">
          <h2 className="wrap-anywhere font-semibold text-3xl">{title}</h2>
          <p className="mt-1 mb-8 text-muted-foreground text-sm">{formatParticipantCount(members.length)}</p>
          <div className="max-w-[720px]">
            <MarkdownArticle
              content={description.trim() || `*${t("Описание для этой команды пока не задано.")}*`}
            />
          </div>
        </article>
        <section
          aria-labelledby="stream-members"
          className="@4xl:sticky top-0 self-start rounded-2xl bg-card p-4"
        >
          <h3 id="stream-members" className="flex gap-2 px-2 pb-2 font-semibold text-sm">
            {t("Участники")}
            {members.length > 0 && (
              <span className="font-normal text-muted-foreground">{members.length}</span>
            )}
          </h3>
          {members.length > 0 ? (
            <ul>
              {members.map((member) => (
                <MemberRow key={member.id} member={member} />
              ))}
            </ul>
          ) : (
            <EmptyState icon={Users} title={t("Нет участников")} />
          )}
        </section>
      </div>
    </div>
  );
}

function MemberRow({ member: { id, name, role } }: { member: StreamMember }) {
  const avatarUrl = useStore(teamMembersStore, (state) => selectTeamMember(state, id)?.avatarUrl);
  const uuid = usePersonIdOf()(id);
  const avatar = <PresenceAvatar userId={id} name={name} avatarUrl={avatarUrl} size="md" />;
  return (
    <li className="flex min-h-10 items-center gap-2.5 px-2 max-md:min-h-touch">
      {uuid ? (
        <UserCardTrigger uuid={uuid} name={name} avatarUrl={avatarUrl}>
          {avatar}
        </UserCardTrigger>
      ) : (
        avatar
      )}
      <bdi title={name} className={`min-w-0 flex-1 truncate text-sm ${role === "USER" ? "" : "font-medium"}`}>
        {name}
      </bdi>
      <RoleBadge role={role} />
    </li>
  );
}

function RoleBadge({ role }: Pick<StreamMember, "role">) {
  const { t } = useI18n();
  if (role === "USER") return null;
  const isOwner = role === "OWNER";
  const Icon = isOwner ? Crown : Shield;
  return (
    <Badge variant="secondary">
      <Icon aria-hidden />
      {isOwner ? t("Владелец") : t("Админ")}
    </Badge>
  );
}
