/*
 * Runs the profile hook against a stubbed service and looks at both ends: what the service has
 * stored and what the viewer store holds. A component that draws nothing exposes the hook's result
 * to the tests. The stub applies a change before it may lose the answer, so a request can succeed
 * there and still fail here.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import type { toast } from "sonner";
import { beforeEach, expect, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { accessTokenFor } from "@/shared/lib/session/testTabs";
import { writeAccessToken } from "@/shared/lib/storage/accessToken";
import { connectToaster } from "@/shared/lib/toast";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useProfileSettings } from "./useProfileSettings";

/**
 * Assigned anew on each render, so a test that reads it after act gets the latest callbacks.
 */
let settings: ReturnType<typeof useProfileSettings>;
/** What the service knows of the viewer. */
let profile: Record<string, unknown>;
/** So many answers don't arrive, though the service does what it was asked. */
let lost: number;

function Settings() {
  settings = useProfileSettings();
  return null;
}

beforeEach(async () => {
  lost = 0;
  profile = { name: "Анна", avatar_url: "/client-api/avatars/old.png" };
  // The fields of the form become a partial answer: a request with only a photo gets back only
  // avatar_url. Tests can thus tell whether the client copes with an answer that has no name.
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: FormData }) => {
    const changed: Record<string, unknown> = {};
    if (body.has("name")) changed.name = body.get("name");
    if (body.has("avatar")) changed.avatar_url = "/client-api/avatars/new.png";
    Object.assign(profile, changed);
    // With lost at 1 the first request throws and the second is answered. The change has been
    // stored by then in both cases.
    if (lost-- > 0) throw new TypeError("Failed to fetch");
    return Response.json({ data: changed });
  });
  // The token and the viewer are in place before the hook mounts, as it reads the viewer on its
  // first render.
  const { access, access_expires_at } = accessTokenFor("anna");
  writeAccessToken(access, access_expires_at);
  useViewerStore.setState({ viewer: { uuid: "anna" as PersonId, name: "Анна", authMethods: [] } });
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Settings />
    </QueryClientProvider>,
  );
});

// The name differs between service and client beforehand. A save that sent the client's name along
// would put the old one back. The client keeps its own, for the answer tells of the photo only.
test("a new photo leaves the name as it was changed on another device", async () => {
  profile.name = "Анна Кузнецова";
  await act(() => settings.saveAvatar(new File(["GIF89a"], "me.gif", { type: "image/gif" })));
  expect(profile).toEqual({ name: "Анна Кузнецова", avatar_url: "/client-api/avatars/new.png" });
  expect(useViewerStore.getState().viewer).toMatchObject({
    name: "Анна",
    avatarUrl: expect.stringContaining("/client-api/avatars/new.png"),
  });
});

test("a name is saved though its answer was lost, and nothing is said to have failed that may be done", async () => {
  const tell = vi.fn();
  connectToaster({ error: tell } as unknown as typeof toast);
  // One lost answer must lead to a second request, whose answer then sets the name without a
  // toast.
  lost = 1;
  await act(() => settings.saveName("Анна Кузнецова"));
  expect(useViewerStore.getState().viewer?.name).toBe("Анна Кузнецова");
  expect(tell).not.toHaveBeenCalled();

  // Now two answers in a row are lost. The save rejects, which the catch absorbs, and the toast
  // asks to check first, since the change may have been made.
  lost = 2;
  await act(() => settings.saveName("Анна").catch(() => {}));
  expect(tell.mock.calls[0]?.[0]).toBe("Ответ не пришёл. Проверьте, прежде чем повторять");
});
