/*
 * Drives the hooks for installed apps against a test service and checks what the query cache shows
 * afterwards. Before each test the viewer signs in, the teams are loaded and a small component is
 * mounted that calls the hooks and leaves their results in a variable of the module. The tests
 * start mutations through that variable and wait until the queries have caught up. Requests to the
 * service's control change its data behind the client's back or make it lose an answer, so that
 * recovery can be observed. The last test replaces `fetch` instead and reads pages made up on the
 * spot.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { createShareLink, listInstallations } from "./api";
import { installedAppsCache } from "./cache";
import {
  useInstallApp,
  useRemoveInstallationUserMutation,
  useSetInstallationUserAccess,
  useUninstallMutation,
} from "./mutations";
import {
  useAppsCatalogQuery,
  useInstallationUsersQuery,
  useInstalledAppsQuery,
  useIsInstalledListPartial,
} from "./queries";
import { appsErrorText } from "./texts";

const { control, place, signIn } = serveTests({ apps: true });

function useApps(appId: string) {
  return {
    installed: useInstalledAppsQuery(),
    isPartial: useIsInstalledListPartial(),
    catalog: useAppsCatalogQuery(),
    users: useInstallationUsersQuery(appId),
    install: useInstallApp(),
    remove: useUninstallMutation(),
    give: useSetInstallationUserAccess(),
    take: useRemoveInstallationUserMutation(),
  };
}

/**
 * Replaced at each render of `Apps`. Read it anew inside every check: a result that was taken out
 * earlier stays as it was at that render.
 */
let apps: ReturnType<typeof useApps>;
let client: QueryClient;

function Apps() {
  apps = useApps(place("assistant").id);
  return null;
}

/**
 * The polling runs inside `act`, so that React applies the updates that arrive between two checks.
 */
const until = (check: () => void) => act(() => vi.waitFor(check));
const find = (key: string) => apps.installed.data?.find(({ id }) => id === place(key).id);

beforeEach(async () => {
  await signIn();
  await useTeamsStore.getState().init(true);
  // A client of its own for each test keeps cached lists from leaking into the next. Without
  // retries a failed query shows its error at once.
  client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Apps />
    </QueryClientProvider>,
  );
  // The tests below read the list and the catalogue without waiting first, so both have to be
  // settled here.
  await until(() => expect(apps.isPartial || apps.catalog.isLoading).toBe(false));
});

test("an app whose price has changed is offered at the new one, and is there once it is bought", async () => {
  const appGlobalId = place("app-polls").id;
  const offer = () => apps.catalog.data?.find(({ id }) => id === appGlobalId);
  const { price: agreedPrice = 0 } = offer() ?? {};
  // Only the service learns of the new price. The cached offer still has the old one, which is
  // what the viewer agrees to next.
  await control("POST", "/apps/app-polls", { price: agreedPrice + 200 });
  // The rejection is turned into a value, since the error itself is what gets checked.
  const refusal = await act(() =>
    apps.install.mutateAsync({ appGlobalId, agreedPrice }).catch((error) => error),
  );
  expect(appsErrorText(refusal, "")).toBe("Цена изменилась");
  // Nothing here asks for the catalogue again: the new price arrives because a failed purchase
  // makes `recover` refetch it.
  await until(() => expect(offer()?.price).toBe(agreedPrice + 200));

  const result = await act(() => apps.install.mutateAsync({ appGlobalId, agreedPrice: agreedPrice + 200 }));
  await until(() => expect(apps.installed.data?.map(({ id }) => id)).toContain(result.installationId));
  await until(() => expect(offer()?.isPurchased).toBe(true));
});

test("an app that was bought though the answer was lost has been bought", async () => {
  const { length = 0 } = apps.installed.data ?? [];
  // The purchase is carried out, but its answer never arrives. The mutation has to find the new
  // installation in the service's list.
  await control("POST", "/rules", { method: "POST", path: "**/install", lose: true });
  const purchase = { appGlobalId: place("app-polls").id, agreedPrice: 1500 };
  const { installationId } = await act(() => apps.install.mutateAsync(purchase));
  // No waiting is needed: `run` refetches the list before the mutation resolves. One entry more,
  // not two, also shows that the app was bought once.
  const installed = installedAppsCache.readInstalled(client);
  expect(installed).toHaveLength(length + 1);
  expect(installed?.find(({ id }) => id === installationId)?.appGlobalId).toBe(purchase.appGlobalId);
});

test("whoever manages an app is listed with his new right", async () => {
  const [appId, userId] = [place("assistant").id, place("kira").id];
  // Kira has to be a user of the app before she can be given a right, so she accepts a link to it
  // first.
  const { key } = await createShareLink("default", appId, { kind: "GROUP_CHAT", id: place("team").id });
  await control("POST", "/as/kira/client-api/apps/share-links/accept", { key });
  await act(() => apps.give.mutateAsync({ appId, userId, accessType: "ADMIN" }));
  await until(() => expect(apps.users.data?.find(({ id }) => id === userId)?.accessType).toBe("ADMIN"));
  // An answer that leaves the rights out.
  act(() => installedAppsCache.setShareUsers(client, appId, [{ id: userId }]));
  // The list that was just set has only the id. The right given before has to survive that.
  await until(() => expect(apps.users.data).toEqual([{ id: userId, accessType: "ADMIN" }]));
});

test("what an app and its people have lost is gone, though no answer told of it", async () => {
  const [appId, userId] = [place("assistant").id, place("kira").id];
  const { key } = await createShareLink("default", appId, { kind: "GROUP_CHAT", id: place("team").id });
  await control("POST", "/as/kira/client-api/apps/share-links/accept", { key });
  // The removal happens and its answer is lost, so the mutation reads the users again and finds
  // that she is no longer among them.
  await control("POST", "/rules", { method: "DELETE", path: "**/users/*", lose: true });
  await act(() => apps.take.mutateAsync({ appId, userId }));
  expect(apps.users.data?.some(({ id }) => id === userId)).toBe(false);

  await control("POST", "/rules", { method: "DELETE", path: "**/apps/installed/*", lose: true });
  await act(() => apps.remove.mutateAsync(place("running").id));
  // This one has to wait, because uninstalling only starts the refetch of the list.
  await until(() => expect(find("running")).toBeUndefined());
});

test("an answer without some servers takes no app away, and nothing may be concluded from it", async () => {
  const known = apps.installed.data ?? [];
  const [first] = known;
  const answer = { installations: first ? [first] : [], isPartial: true };
  // The answer names one app at most. Merging has to keep the others that are known and raise the
  // partial flag, which the full refetch below lowers again.
  client.setQueryData(installedAppsCache.keys.installed, installedAppsCache.mergeInstalled(client, answer));
  await until(() => expect(apps.isPartial).toBe(true));
  expect(apps.installed.data).toEqual(known);
  await act(() => apps.installed.refetch());
  await until(() => expect(apps.isPartial).toBe(false));
});

test("an event tells of the app, not of the viewer's own part in it", async () => {
  const before = find("running");
  const patch = { version: "9.9", role: "USER", isOwner: false } as const;
  const { events } = installedAppsCache;
  // The patch also carries a role and an ownership that differ from the viewer's. Only the version
  // may get through.
  act(() => void events.installationUpdated(client, place("running").id, patch));
  await until(() => expect(find("running")).toEqual({ ...before, version: "9.9" }));
  // False says that no installation with this id is in the list.
  expect(events.installationUpdated(client, "gone", patch)).toBe(false);
});

test("a long list is read to its end, each app once", async () => {
  // Subtracting `page` makes neighbouring pages overlap by one app: they hold 0 to 99, 99 to 198
  // and 198 to 200. That is 203 entries with 201 different ids.
  const pages = [100, 100, 3].map((size, page) =>
    Array.from({ length: size }, (_, index) => ({ id: `app-${page * 100 + index - page}` })),
  );
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    asked.push(url.replace(/.*\?/, ""));
    // Only the second of the three answers is partial, and the result as a whole must still say
    // so.
    return Response.json({ data: { installations: pages[asked.length - 1], partial: asked.length === 2 } });
  });
  const { installations, isPartial } = await listInstallations("default");
  expect(asked).toEqual(["skip=0&limit=100", "skip=100&limit=100", "skip=200&limit=100"]);
  expect(installations).toHaveLength(201);
  expect(isPartial).toBe(true);
});
