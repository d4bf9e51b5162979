import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { pickThreadAdapter } from "@/features/thread-messages/adapter";
import { appToast } from "@/shared/lib/toast";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { messageCommands } from "./messageCommands";

vi.mock("./laterCommands", () => {
  throw new TypeError("Failed to fetch dynamically imported module");
});

test("whoever pins a message while that part of the client can't be loaded is told so", async () => {
  const told = vi.spyOn(appToast, "error").mockImplementation(() => {});
  const scope = { teamId: asTeamId("t"), threadId: toThreadId("5"), streamId: null };
  const place = { client: new QueryClient(), adapter: pickThreadAdapter("thread"), scope };
  const { pin } = messageCommands({
    ...place,
    viewer: () => ({ id: "1", name: "Анна" }),
    pushEvent: vi.fn(),
  });
  await expect(pin?.("m", true)).rejects.toThrow();
  expect(told).toHaveBeenCalledWith("Не удалось выполнить действие");
});
