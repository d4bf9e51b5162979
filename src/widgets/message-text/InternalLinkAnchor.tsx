import { useQueryClient } from "@tanstack/react-query";
import {
  ArrowLeftRight,
  CircleUser,
  Layers,
  Link2,
  type LucideIcon,
  MessageSquareText,
  Users,
} from "lucide-react";
import type { MouseEvent, ReactNode } from "react";
import { useInRouterContext } from "react-router";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { followInternalLink } from "./followInternalLink";
import type { InternalLink } from "./internalLinks";
import { LINK_CLASS, OutsideLink } from "./OutsideLink";

const LOOKS: Record<InternalLink["kind"], { Icon: LucideIcon; label: string }> = {
  stream: { Icon: Layers, label: "Команда" },
  thread: { Icon: MessageSquareText, label: "Чат" },
  chat: { Icon: Users, label: "Чат" },
  bridge: { Icon: ArrowLeftRight, label: "Мост" },
  person: { Icon: CircleUser, label: "Профиль" },
  other: { Icon: Link2, label: "" },
};

interface InternalLinkProps {
  href: string;
  link: InternalLink;
  /** The address stands in the text as it is, so a name reads better. */
  isBare: boolean;
  children: ReactNode;
}

export function InternalLinkAnchor(props: InternalLinkProps) {
  const isInRouter = useInRouterContext();
  return isInRouter ? (
    <InternalLinkChip {...props} />
  ) : (
    <OutsideLink href={props.href}>{props.children}</OutsideLink>
  );
}

function InternalLinkChip({ href, link, isBare, children }: InternalLinkProps) {
  const client = useQueryClient();
  const openHere = (event: MouseEvent) => followInternalLink(event, href, client);
  if (!isBare || link.kind === "other") {
    return (
      <a href={href} className={LINK_CLASS} onClick={openHere}>
        {children}
      </a>
    );
  }
  const { Icon } = LOOKS[link.kind];
  return (
    <a
      href={href}
      title={href}
      onClick={openHere}
      className="inline-flex max-w-full items-center gap-1 rounded-sm bg-accent px-1.5 align-bottom font-medium text-primary outline-none transition-colors duration-hover hover:bg-accent-strong focus-visible:focus-ring"
    >
      <Icon aria-hidden className="size-3.5" />
      <InternalLinkLabel link={link} />
    </a>
  );
}

function InternalLinkLabel({ link }: { link: InternalLink }) {
  const { t } = useI18n();
  const name = useInternalLinkLabel(link);
  const kind = t(LOOKS[link.kind].label);
  return (
    <bdi className="truncate">{name && link.kind === "thread" ? `${kind} · ${name}` : (name ?? kind)}</bdi>
  );
}

/** Of a chat in a stream it is the stream's name. */
function useInternalLinkLabel(link: InternalLink): string | null {
  const teamId = useActiveWorkspaceId();
  const isPerson = link.kind === "person";
  const memberName = teamMembersStore((state) =>
    isPerson ? selectTeamMember(state, link.id)?.name : undefined,
  );
  // What another workspace calls by the same id is something else.
  const isElsewhere = link.teamId !== undefined && link.teamId !== teamId;
  const { data } = useTeamOverviewSelect(isPerson || isElsewhere ? null : teamId, (snapshot) =>
    findPlaceName(snapshot, link),
  );
  return (isPerson ? memberName : data) || null;
}

function findPlaceName({ streams, chats, bridges }: TeamOverviewSnapshot, { kind, id }: InternalLink) {
  const isIt = (place: { id: string }) => place.id === id;
  if (kind === "chat") return chats.find(isIt)?.name ?? null;
  if (kind === "bridge") return bridges.find(isIt)?.name ?? null;
  return streams.find(isIt)?.title ?? null;
}
