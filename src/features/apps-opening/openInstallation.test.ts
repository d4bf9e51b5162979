// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { useTeamsStore } from "@/entities/teams/store";
import { serveTests } from "@/shared/lib/testService";
import { connectToaster } from "@/shared/lib/toast";
import { openInstallation } from "./openInstallation";

const { place, signIn } = serveTests({ apps: true });

test("who opens an app that is still being prepared reads until when, and of no error", async () => {
  await signIn();
  await useTeamsStore.getState().init(true);
  const toaster = { info: vi.fn(), error: vi.fn() };
  connectToaster(toaster as never);
  const isOpened = await openInstallation(new QueryClient(), { installationId: place("rebuilding").id });
  expect([isOpened, useOpenAppStore.getState().target]).toEqual([false, null]);
  expect(toaster.info).toHaveBeenCalledWith("«Обход печей» готовится", {
    description: expect.stringContaining("самое позднее к"),
  });
  expect(toaster.error).not.toHaveBeenCalled();
});
