import { act } from "react";
import { MemoryRouter, useLocation } from "react-router";
import { expect, test, vi } from "vitest";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { streamRemovalStore } from "./streamRemovalStore";
import { useStreamRemovalNotice } from "./useStreamRemovalNotice";

vi.mock("@/entities/teams/api", () => ({ fetchTeams: async () => [{ id: "still-in" }] }));

function Page() {
  useStreamRemovalNotice();
  return useLocation().pathname;
}

test.each([
  ["taken out while there", "/teams/A1/chats/5", false, "/", ["Вас исключили из команды «Кухня»"]],
  [
    "taken out while elsewhere",
    "/teams/b2/chats/5",
    false,
    "/teams/b2/chats/5",
    ["Вас исключили из команды «Кухня»"],
  ],
  ["left", "/streams/a1/threads/5", true, "/", []],
  ["taken out of the whole workspace", "/teams/A1/chats/5", false, "/", [], "lost"],
])("%s", async (_, path, selfLeave, shownPath, notices, teamId = "still-in") => {
  const info = vi.spyOn(appToast, "info").mockReturnValue();
  const { host } = await showOnTestPage(
    <MemoryRouter initialEntries={[path]}>
      <Page />
    </MemoryRouter>,
  );
  await act(async () =>
    streamRemovalStore.getState().report({ teamId, streamId: "a1", title: "Кухня", selfLeave }),
  );
  expect(host.textContent).toBe(shownPath);
  expect(info.mock.calls.map(([text]) => text)).toEqual(notices);
});
