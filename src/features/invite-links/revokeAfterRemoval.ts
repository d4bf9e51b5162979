import type { QueryClient, QueryKey } from "@tanstack/react-query";
import { deleteInviteKey, type InvitePlace, listInviteKeys } from "@/entities/invites/api";
import { listTeamInviteKeys, revokeTeamInviteKey } from "@/entities/teams/settingsApi";
import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

const NOTICE_MS = 15_000;

/** The links that lead into something, as lists show them too. */
interface Links<T> {
  queryKey: QueryKey;
  list(): Promise<readonly T[]>;
  revoke(link: T): Promise<unknown>;
}

export const placeLinksKey = (place: InvitePlace | null) => [
  "invite-keys",
  place?.teamId,
  place?.kind,
  String(place?.resourceId),
];
export const teamLinksKey = (teamId: string) => ["invite-keys", teamId, "workspace"];

export const linksInto = (place: InvitePlace): Links<{ key: string }> => ({
  queryKey: placeLinksKey(place),
  list: () => listInviteKeys(place),
  revoke: ({ key }) => deleteInviteKey(place, key),
});

export const linksIntoTeam = (teamId: string): Links<{ key: string }> => ({
  queryKey: teamLinksKey(teamId),
  list: () => listTeamInviteKeys(teamId),
  revoke: ({ key }) => revokeTeamInviteKey(teamId, key),
});

/** One for each place, however many are taken out of it. */
const notices = new Map<string, string | number>();

/** For who has just taken somebody out, who would come back by a link that he still has. */
export async function offerToRevoke<T>(client: QueryClient, links: Links<T>): Promise<void> {
  // Whoever may not see them can't revoke them either.
  const valid = await links.list().catch(() => []);
  if (valid.length === 0) return;
  const place = String(links.queryKey);
  const before = notices.get(place);
  if (before !== undefined) appToast.dismiss(before);
  const notice = appToast.withAction("warning", translate("Ссылки-приглашения ещё действуют"), {
    duration: NOTICE_MS,
    action: { label: translate("Отозвать"), onClick: () => void revokeAll(client, links) },
  });
  notices.set(place, notice);
}

async function revokeAll<T>(client: QueryClient, { queryKey, list, revoke }: Links<T>): Promise<void> {
  try {
    // Another may have been made since the notice came.
    const results = await Promise.allSettled((await list()).map(revoke));
    const failure = results.find((result) => result.status === "rejected" && !isGone(result.reason));
    if (failure) throw failure;
  } catch {
    appToast.error(translate("Не удалось отозвать ссылки-приглашения"));
  }
  void client.invalidateQueries({ queryKey });
}

/** Somebody was faster. */
const isGone = (error: unknown) => error instanceof ApiError && error.status === 404;
