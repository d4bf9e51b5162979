/*
 * Lists the people and the apps of a bridge and offers to add, promote, demote or remove them as
 * far as the viewer's role allows. The bridge record says who belongs to it and in which role; the
 * team overview adds names and pictures, and the candidates for adding. The two are joined and
 * sorted on each render. Every change of members goes through the one `change` of
 * `useBridgeMembers`, so its pending flag and its error are shared by all rows. Leaving is not
 * done here but requested through a store.
 */
import { UsersRound } from "lucide-react";
import { useIsBuilderBridge } from "@/entities/bridges/queries";
import { type Bridge, type BridgeMember, hasMemberOperations } from "@/entities/bridges/records";
import { bridgeMemberActions, canAddBridgeMembers, canLeaveBridge } from "@/entities/bridges/roles";
import { useLeaveBridgeRequestStore } from "@/entities/bridges/stores";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { MemberRole, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { listTeamDigitalUsers } from "@/entities/team-overview/selectors";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { AddMembersButton } from "@/features/chat-members/AddMembersButton";
import { ChatAppRow } from "@/features/chat-members/ChatAppRow";
import { ChatMemberRow } from "@/features/chat-members/ChatMemberRow";
import { UNRESTRICTED_AUDIENCE } from "@/features/chat-members/useChatInviteAudience";
import { getIntlLocale } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { Button } from "@/shared/ui/Button";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { type MembersChange, useBridgeMembers } from "./useBridgeMembers";

/**
 * Kept outside the component so that it is the same function on each render; it builds a new
 * object with each call.
 */
const selectPeople = ({ users, apps, digitalUsers }: TeamOverviewSnapshot) => ({
  people: users,
  bots: listTeamDigitalUsers({ apps, digitalUsers }),
});
/**
 * Stands in until the overview is there. Names then come from the bridge itself or from the
 * fallbacks, and there is nobody to add.
 */
const NOBODY = { people: [], bots: [] };
/**
 * The index is the rank in the list: 0 for the owner, 1 for an admin, 2 for a user. A further role
 * must be entered here too, since `indexOf` gives -1 for an unknown one, which would place it
 * before the owner.
 */
const RANKS: readonly MemberRole[] = ["OWNER", "ADMIN", "USER"];

/** Who answers the people outside. */
export function BridgeMembersSection({ bridge }: { bridge: Bridge }) {
  const { t } = useI18n();
  const { id, name = "", role, users, digitalUsers } = bridge;
  const teamId = useActiveWorkspaceId() ?? "";
  const viewerId = useViewerIn(teamId);
  // A builder bridge offers no leaving, whatever the viewer's role.
  const isBuilder = useIsBuilderBridge(id);
  const { people, bots } = useTeamOverviewSelect(teamId, selectPeople).data ?? NOBODY;
  const { change, isPending, error } = useBridgeMembers(bridge);
  // For people only; the rows of apps call `change` themselves with the kind `bot`. Adding is
  // excluded because it takes a list of chosen members and not one id.
  const changeUser = useStableCallback((what: Exclude<MembersChange["do"], "add">, member: { id: string }) =>
    change({ do: what, kind: "user", id: member.id }),
  );
  // Comes after the hooks, which must run on each render. Only a missing list counts as
  // unavailable; an empty one goes on and shows a count of 0 when there are no apps either.
  if (!users) {
    return <section className="text-muted-foreground text-sm">{t("Состав недоступен")}</section>;
  }

  // Needed for changing or adding apps and for leaving. People can be added without it, as that
  // depends on the role alone.
  const hasMemberOps = hasMemberOperations(bridge);
  const canAdd = canAddBridgeMembers(role);
  // `inOrder` sorts in place, which is fine only because `map` has just made a new array; sorting
  // `users` itself would reorder the bridge record.
  const members = inOrder(
    users.map((user) => {
      // The team's name wins over the one in the bridge, while for the apps below it is the other
      // way round. `||` also passes over an empty name, so the fallback text appears instead of a
      // blank row.
      const known = people.find((person) => person.id === user.id);
      return { ...user, name: known?.name || user.name || t("Неизвестный"), avatarUrl: known?.avatarUrl };
    }),
  );
  // A missing list of apps is treated as empty here, but the add button tells the two apart and
  // offers apps only when the list is there.
  const apps = inOrder(
    (digitalUsers ?? []).map((bot) => {
      const known = bots.find((other) => other.id === bot.id);
      // An app that the overview doesn't know gets its own id as the app id and no picture.
      const { appId = bot.id, avatarUrl = null } = known ?? {};
      return { ...bot, name: bot.name || known?.name || t("Приложение"), appId, avatarUrl };
    }),
  );
  return (
    <section aria-label={t("Участники")}>
      <PanelSectionHeader
        icon={UsersRound}
        title={t("Участники")}
        count={members.length + apps.length}
        actions={
          canAdd && (
            <AddMembersButton
              teamId={teamId}
              people={people}
              members={members}
              apps={hasMemberOps && digitalUsers ? bots : []}
              appsInChat={apps}
              audience={UNRESTRICTED_AUDIENCE}
              addsWhenLeft={false}
              emptyText={t("Все уже в мосте")}
              onAdd={(chosen) => change({ do: "add", members: chosen })}
            />
          )
        }
      />
      <ul>
        {members.map((member) => (
          <ChatMemberRow
            key={member.id}
            {...bridgeMemberActions(
              role,
              { role: member.role, isSelf: member.id === viewerId },
              { hasMemberOps },
            )}
            member={member}
            role={member.role}
            isPending={isPending}
            isResponsible={false}
            isGuest={false}
            isInCall={false}
            canAssignResponsible={false}
            canTransferOwnership={false}
            hasRoles
            removeLabel={t("Убрать из моста")}
            onPromote={(one) => changeUser("promote", one)}
            onDemote={(one) => changeUser("demote", one)}
            onRemove={(one) => changeUser("remove", one)}
          />
        ))}
        {apps.map((app) => (
          <ChatAppRow
            key={app.id}
            {...(hasMemberOps
              ? bridgeMemberActions(role, { role: app.role, isSelf: false }, { hasMemberOps })
              : { canPromote: false, canDemote: false, canRemove: false })}
            app={app}
            role={app.role}
            isPending={isPending}
            removeLabel={t("Убрать из моста")}
            onPromote={() => change({ do: "promote", kind: "bot", id: app.id })}
            onDemote={() => change({ do: "demote", kind: "bot", id: app.id })}
            onRemove={() => change({ do: "remove", kind: "bot", id: app.id })}
          />
        ))}
      </ul>
      <p className="mt-2 text-muted-foreground text-xs">{t(hintFor(role, hasMemberOps))}</p>
      {hasMemberOps && !isBuilder && canLeaveBridge(role) && (
        <Button
          variant="ghost"
          disabled={isPending}
          className="mt-2 -ml-3 text-destructive hover:text-destructive"
          onClick={() => useLeaveBridgeRequestStore.getState().request({ teamId, bridgeId: id, title: name })}
        >
          {t("Выйти из моста")}
        </Button>
      )}
      {error && (
        <p role="alert" className="mt-2 text-destructive text-xs">
          {error}
        </p>
      )}
    </section>
  );
}

/** The owner first, then by name among those of one role. */
const inOrder = <Member extends Pick<BridgeMember, "role"> & { name: string }>(members: Member[]): Member[] =>
  members.sort(
    (one, other) =>
      RANKS.indexOf(one.role) - RANKS.indexOf(other.role) ||
      one.name.localeCompare(other.name, getIntlLocale()),
  );

/**
 * The result is handed to `t` by the caller, so it must be the source text and not a translation.
 * The cases follow the conditions that decide about the controls above; when those change, the
 * hints must change with them.
 */
function hintFor(role: MemberRole | null | undefined, hasMemberOps: boolean): string {
  // Asked before the roles, so that even an owner isn't told about appointing administrators in a
  // bridge without member operations.
  if (!hasMemberOps) {
    return canAddBridgeMembers(role)
      ? "Админы могут менять мост и отменять диалоги. Владельца убрать нельзя."
      : "Изменить может только админ или владелец моста";
  }
  if (role === "OWNER") {
    return "Вы владелец: добавляете участников и приложения, назначаете администраторов и убираете любого.";
  }
  // Whoever is neither owner nor admin gets the last text, including a viewer whose role is null
  // or undefined.
  return role === "ADMIN"
    ? "Вы администратор: добавляете и убираете участников. Назначать администраторов может только владелец."
    : "Состав моста меняют его администраторы и владелец";
}
