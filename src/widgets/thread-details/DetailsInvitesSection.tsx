/*
 * Lists the invite links of a group chat for those who may manage them, or a banner with a retry
 * when loading failed. Permission is settled in two steps: what the role context knows decides
 * whether links are asked for at all, and the answer may still forbid them.
 */
import { Link2 } from "lucide-react";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { isGroupChat } from "@/entities/threads/kinds";
import { useChatRoleContext } from "@/features/conversation/roleContext";
import { useThreadData } from "@/features/conversation/threadData";
import { InviteLinksList } from "@/features/invite-links/InviteLinksList";
import { useInviteLinks } from "@/features/invite-links/useInviteLinks";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";

/** The links that lead into a group. */
export function DetailsInvitesSection() {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  const { teamId, id, resource } = thread;
  const { details, caps } = useChatRoleContext();
  // Where neither the links nor roles say whether one may, the list of links does.
  const mayManage = details?.hasInviteKeys || !caps.hasRoles || caps.canManageInvites;
  // With roles in force, no invite keys and no right to manage invites, this is false; where the
  // chat has no roles it depends on the kind of thread alone.
  const isOffered = isGroupChat(thread) && resource === "chat" && mayManage;
  // Hooks must run on every render, so a null target stands for "don't ask" instead of an early
  // return above.
  const links = useInviteLinks(teamId && isOffered ? { teamId, kind: "chat", resourceId: id } : null);
  const anchorRef = useOnboardingAnchorRef("chat-invite-links");
  // Comes after all hooks, and also hides the section once the links themselves report that they
  // are forbidden.
  if (!teamId || !isOffered || links.forbidden) return null;
  return (
    <section ref={anchorRef} aria-label={t("Приглашения")}>
      <PanelSectionHeader icon={Link2} title={t("Приглашения")} />
      {links.error ? (
        <RefreshFailedBanner
          label={links.error}
          onRetry={links.onRetry}
          className="rounded-lg border-0 bg-accent px-2.5"
        />
      ) : (
        <InviteLinksList
          links={links.items}
          onGenerate={links.onGenerate}
          onDelete={links.onDelete}
          onCopy={links.onCopy}
          generateLabel={t("Создать ссылку на 24 часа")}
        />
      )}
    </section>
  );
}
