/*
 * Changes a team's apps on the service and then brings the cached lists in line. Each hook hands
 * `useTeamMutation` a `run` that sends the request and, where cached data is affected, an `apply`
 * that writes the answer into the cache or starts a refetch. Where an answer can get lost after
 * the work was done, `makeOnce` is mostly given a second function that looks at the service's
 * lists and returns a result if the change is there, or nothing if it isn't. What such a look
 * compares with has to be read before the request goes out.
 */
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { type Reactions, type TeamPlace, useTeamMutation } from "@/entities/teams/useTeamMutation";
import { findNew, makeOnce, saveSurely } from "@/shared/lib/http/makeOnce";
import type { AnyPersonId } from "@/shared/lib/wire/ids";
import {
  type BalanceSettings,
  createBuilder,
  createInstallationBridge,
  type InstallationAction,
  type InstallResult,
  installApp,
  listInstallations,
  listInstallationUsers,
  removeInstallationUser,
  runInstallationAction,
  sendPurchaseComplaint,
  setInstallationUserAccess,
  uninstallInstallation,
  updateBalanceSettings,
  updateDigitalUsersSettings,
} from "./api";
import { installedAppsCache } from "./cache";
import { isActionSeen } from "./installationStates";
import type { AccessType, AppUser, Installation } from "./records";

/**
 * Both refetches are only started, so a mutation that ends with this is done before the list is
 * fresh.
 */
function refreshInstalled({ client, teamId }: TeamPlace): void {
  void installedAppsCache.refetchInstalledNow(client);
  installedAppsCache.refetchOverviewSoon(client, teamId);
}

/**
 * For changes that also alter what the market shows of an app, such as whether it is purchased.
 */
function refreshAll(place: TeamPlace): void {
  refreshInstalled(place);
  void installedAppsCache.refetchCatalogNow(place.client);
}

/** The service stores it as it is, in every language. */
export const BUILDER_NAME = "Мой builder";

/** By its name. Without an installation the viewer's builder is made, with its bridge. */
export const useCreateBuilderBridge = ({
  installationId,
  ...reactions
}: Reactions<string> & { installationId?: string } = {}) =>
  useTeamMutation({
    ...reactions,
    // The two branches differ in what a repeated request would do. A second bridge is possible, so
    // that request goes through `makeOnce`, here without a function that looks whether the bridge
    // exists.
    async run({ teamId }, name: string) {
      // Nobody gets a second builder.
      if (!installationId) await saveSurely(() => createBuilder(teamId, name));
      else await makeOnce(() => createInstallationBridge(teamId, installationId, name));
    },
    // The service's answer isn't used: the new builder or bridge shows up through the refetched
    // list and the team's snapshot.
    apply({ client, teamId }) {
      void installedAppsCache.refetchInstalledNow(client);
      void client.invalidateQueries({ queryKey: teamOverviewCache.keys.snapshot({ teamId }) });
    },
  });

/** On an app's own server everything takes its time. */
const ON_HOST = { isSlow: true };

/**
 * Gives an entry of the list the shape of the service's own answer, so that callers can't tell
 * which of the two they got. An absent rebuild becomes null.
 */
const resultOf = ({ id, imageRebuild = null }: Installation): InstallResult => ({
  installationId: id,
  imageRebuild,
});

/**
 * The price goes along with the request, and the service refuses if its own has changed meanwhile.
 * Pass on what was on the screen, not a price read again at the moment of buying.
 */
export interface AppPurchase {
  appGlobalId: string;
  /** What the viewer was shown; null for a free app. */
  agreedPrice: number | null;
}

export const useInstallApp = (reactions: Reactions<AppPurchase> = {}) =>
  useTeamMutation<AppPurchase, InstallResult>({
    ...reactions,
    async run({ client, teamId }, { appGlobalId, agreedPrice }) {
      // Has to be set up before the request, while the cached list is still the old one. If the
      // viewer had installation 7 of this app and the list now shows 7 and 9, then 9 is the one
      // just launched.
      const findLaunched = findNew(
        installedAppsCache.readInstalled(client),
        async () => (await listInstallations(teamId)).installations,
        (app) => app.appGlobalId === appGlobalId,
      );
      const result = await makeOnce(
        () => installApp(teamId, appGlobalId, agreedPrice),
        async () => {
          const launched = await findLaunched();
          return launched && resultOf(launched);
        },
        ON_HOST,
      );
      // Until the list shows it, the market would offer it again.
      await installedAppsCache.refetchInstalledNow(client);
      return result;
    },
    // The list of installations is left out here, because `run` has already waited for it.
    apply({ client, teamId }) {
      installedAppsCache.refetchOverviewSoon(client, teamId);
      void installedAppsCache.refetchCatalogNow(client);
    },
    // It may be there all the same, or the price has changed: nobody should buy again what he has.
    recover: ({ client }) =>
      Promise.all([
        installedAppsCache.refetchInstalledNow(client),
        installedAppsCache.refetchCatalogNow(client),
      ]),
  });

/**
 * Asks the service, not the cache, which may still show the app. If the request fails, this
 * rejects too, and the failure isn't taken for an absent app.
 */
async function isInstalled(teamId: string, appId: string): Promise<boolean> {
  const { installations } = await listInstallations(teamId);
  return installations.some(({ id }) => id === appId);
}

/** By the installation's id. */
export const useUninstallMutation = (reactions: Reactions<string> = {}) =>
  useTeamMutation<string, { areBotsLeft: boolean }>({
    ...reactions,
    // Null means that the app is still there, so the removal can't be counted as done. The list
    // says nothing about bots, so a removal found this way reports none left.
    run: ({ teamId }, id) =>
      makeOnce(
        () => uninstallInstallation(teamId, id),
        async () => ((await isInstalled(teamId, id)) ? null : { areBotsLeft: false }),
        ON_HOST,
      ),
    apply: refreshAll,
  });

interface ActionOnApp {
  appId: string;
  action: InstallationAction;
}

export const useInstallationActionMutation = (reactions: Reactions<ActionOnApp> = {}) =>
  useTeamMutation<ActionOnApp, InstallResult>({
    ...reactions,
    run({ client, teamId }, { appId, action }) {
      // The state before the request, for `isActionSeen` to compare with. A stop counts once an
      // app that ran is listed as stopped, an update once 1.3 has become, say, 1.4. Restarting a
      // running app changes neither, so the look returns null, as it does when the app wasn't in
      // the cached list.
      const before = installedAppsCache.readInstalled(client)?.find(({ id }) => id === appId);
      const look = async () => {
        const { installations } = await listInstallations(teamId);
        const now = installations.find(({ id }) => id === appId);
        return before && now && isActionSeen(action, before, now) ? resultOf(now) : null;
      };
      return makeOnce(() => runInstallationAction(teamId, appId, action), look, ON_HOST);
    },
    apply: refreshInstalled,
  });

type BalanceChange = Partial<BalanceSettings> & { appId: string };

export const useBalanceSettingsMutation = (reactions: Reactions<BalanceChange> = {}) =>
  useTeamMutation<BalanceChange, BalanceSettings>({
    ...reactions,
    // Taking `appId` out leaves only the settings that the caller named, so the others aren't
    // sent.
    run({ teamId }, { appId, ...settings }) {
      const save = () => updateBalanceSettings(teamId, appId, settings);
      return saveSurely(save);
    },
    // `stored` is the full set as the service answered it, not the partial change. It goes into
    // the list at once, and the refetch follows.
    apply({ client }, stored, { appId }) {
      installedAppsCache.events.installationUpdated(client, appId, stored);
      void installedAppsCache.refetchInstalledNow(client);
    },
  });

interface BotsChange {
  appId: string;
  allow: boolean;
}

export const useDigitalUsersSettingsMutation = (reactions: Reactions<BotsChange> = {}) =>
  useTeamMutation<BotsChange, boolean>({
    ...reactions,
    run({ teamId }, { appId, allow }) {
      const save = () => updateDigitalUsersSettings(teamId, appId, allow);
      return saveSurely(save);
    },
    // Shows the value that the service returned, which need not be the one asked for. No refetch
    // follows.
    apply: ({ client }, allowsAddingBots, { appId }) =>
      void installedAppsCache.events.installationUpdated(client, appId, { allowsAddingBots }),
  });

export const usePurchaseComplaintMutation = () =>
  useTeamMutation({
    // Touches no cached data, so there is no `apply`, and the request is sent without `makeOnce`.
    run: ({ teamId }, { appId, text }: { appId: string; text: string }) =>
      sendPurchaseComplaint(teamId, appId, text),
  });

interface UserOfApp {
  appId: string;
  userId: AnyPersonId;
}

export const useRemoveInstallationUserMutation = (reactions: Reactions<UserOfApp> = {}) =>
  useTeamMutation<UserOfApp, AppUser[]>({
    ...reactions,
    // The look returns the users it has read, which is just what the request would have answered,
    // so `apply` can store either. Null means that the user is still listed.
    run: ({ teamId }, { appId, userId }) =>
      makeOnce(
        () => removeInstallationUser(teamId, appId, userId),
        async () => {
          const users = await listInstallationUsers(teamId, appId);
          return users.some(({ id }) => id === userId) ? null : users;
        },
      ),
    apply: ({ client }, users, { appId }) => installedAppsCache.setShareUsers(client, appId, users),
  });

export const useSetInstallationUserAccess = (
  reactions: Reactions<UserOfApp & { accessType: AccessType }> = {},
) =>
  useTeamMutation<UserOfApp & { accessType: AccessType }, AppUser[] | null>({
    ...reactions,
    // The right is saved first and the users are read afterwards. If only the reading fails, the
    // mutation must not fail with it, since the right has been given: the one user is patched in
    // the cache, and null tells `apply` to leave the list alone.
    async run({ client, teamId }, { appId, userId, accessType }) {
      const user = await saveSurely(() => setInstallationUserAccess(teamId, appId, userId, accessType));
      try {
        return await listInstallationUsers(teamId, appId);
      } catch {
        installedAppsCache.patchShareUser(client, appId, user);
        return null;
      }
    },
    apply: ({ client }, users, { appId }) =>
      void (users && installedAppsCache.setShareUsers(client, appId, users)),
  });

/**
 * Shared by the whole module and filled only while a removal by the viewer himself is under way.
 */
const givenUp = new Set<string>();
/** The viewer is giving it up himself at this moment: its end is no news. */
export const isGivenUp = (appId: string): boolean => givenUp.has(appId);

/** Takes an app that was shared with the viewer out of his list; `userId` is his own. */
export const useRemoveFromMeMutation = (reactions: Reactions<UserOfApp> = {}) =>
  useTeamMutation<UserOfApp, AppUser[]>({
    ...reactions,
    async run({ teamId }, { appId, userId }) {
      // Marked before the request, because news of the removal may arrive sooner than its answer.
      givenUp.add(appId);
      try {
        return await makeOnce(
          () => removeInstallationUser(teamId, appId, userId),
          async () => ((await isInstalled(teamId, appId)) ? null : []),
        );
      } finally {
        // Runs after a failure too. An id left behind would make a later removal by somebody else
        // look like the viewer's own.
        givenUp.delete(appId);
      }
    },
    // The app, its users and the viewer's role leave the cache at once, without waiting for the
    // refetch. The returned users aren't needed, which is why the look above may answer with an
    // empty list.
    apply(place, _users, { appId }) {
      installedAppsCache.events.installationRemoved(place.client, appId);
      installedAppsCache.removeShareUsers(place.client, appId);
      installedAppsCache.removeRole(place.client, appId);
      refreshInstalled(place);
    },
  });
