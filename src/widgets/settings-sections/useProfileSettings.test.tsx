import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { accessTokenFor } from "@/shared/lib/session/testTabs";
import { writeAccessToken } from "@/shared/lib/storage/accessToken";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useProfileSettings } from "./useProfileSettings";

let settings: ReturnType<typeof useProfileSettings>;
/** What the service knows of the viewer. */
let profile: Record<string, unknown>;

function Settings() {
  settings = useProfileSettings();
  return null;
}

beforeEach(async () => {
  profile = { name: "Анна", avatar_url: "/client-api/avatars/old.png" };
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: FormData }) => {
    const changed: Record<string, unknown> = {};
    if (body.has("name")) changed.name = body.get("name");
    if (body.has("avatar")) changed.avatar_url = "/client-api/avatars/new.png";
    Object.assign(profile, changed);
    return Response.json({ data: changed });
  });
  const { access, access_expires_at } = accessTokenFor("anna");
  writeAccessToken(access, access_expires_at);
  useViewerStore.setState({ viewer: { uuid: "anna" as PersonId, name: "Анна", authMethods: [] } });
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Settings />
    </QueryClientProvider>,
  );
});

test("a new photo leaves the name as it was changed on another device", async () => {
  profile.name = "Анна Кузнецова";
  await act(() => settings.saveAvatar(new File(["GIF89a"], "me.gif", { type: "image/gif" })));
  expect(profile).toEqual({ name: "Анна Кузнецова", avatar_url: "/client-api/avatars/new.png" });
  expect(useViewerStore.getState().viewer).toMatchObject({
    name: "Анна",
    avatarUrl: expect.stringContaining("/client-api/avatars/new.png"),
  });
});
