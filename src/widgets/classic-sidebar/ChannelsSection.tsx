import { type LucideIcon, Mail, MessageCircle, Phone, Send } from "lucide-react";
import { useChannelCallStore } from "@/entities/calls/channelCalls";
import { useTeamChannelsQuery } from "@/entities/channels/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { channelPath } from "@/shared/lib/routes/channelPaths";
import { SipCallIndicator } from "@/widgets/lists/SipCallIndicator";
import { SidebarLink, type SidebarPlace } from "./SidebarLink";
import { SidebarSection } from "./SidebarSection";
import type { CreateAction } from "./useCreateActions";

/** Whoever can add none and has none isn't told of them. */
export function ChannelsSection({
  add,
  teamId,
  pathname,
  onNavigate,
}: SidebarPlace & { add?: CreateAction }) {
  const { t } = useI18n();
  const { data: channels = [], isError, refetch } = useTeamChannelsQuery(teamId);
  const calls = useChannelCallStore((state) => state.byChannel);
  const isEmpty = channels.length === 0;
  if (isEmpty && !isError && !add) return null;
  return (
    <SidebarSection
      title={t("sidebar.channels.title")}
      add={add}
      isError={isError}
      refetch={refetch}
      isEmpty={isEmpty}
    >
      {channels.map(({ id, name }) => (
        <SidebarLink
          key={id}
          to={channelPath(id)}
          icon={channelIconForName(name)}
          onClick={onNavigate}
          pathname={pathname}
          name={name}
        >
          {calls[id] && <SipCallIndicator state={calls[id]} />}
        </SidebarLink>
      ))}
    </SidebarSection>
  );
}

/** The first that fits counts. */
const ICONS: [pattern: RegExp, icon: LucideIcon][] = [
  [/почт|mail/i, Mail],
  [/телег|tg|telegram/i, Send],
  [/телеф|phone|звон/i, Phone],
];

const channelIconForName = (name: string): LucideIcon =>
  ICONS.find(([pattern]) => pattern.test(name))?.[1] ?? MessageCircle;
