import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import InstallPrompt from "./InstallPrompt";

const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15";

const prompt = async (userAgent: string) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  return (await showOnTestPage(<InstallPrompt />)).host;
};
afterEach(() => localStorage.clear());

test.each([
  [`${IPHONE} Version/18.0 Mobile/15E148 Safari/604.1`, true],
  [`${IPHONE} CriOS/130.0 Mobile/15E148 Safari/604.1`, false],
  ["Mozilla/5.0 (Macintosh) AppleWebKit/605.1.15 Version/18.0 Safari/605.1.15", false],
])("%s can install: %s", async (userAgent, isOffered) => {
  const host = await prompt(userAgent);
  expect(host.textContent?.includes("Установите Quillo")).toBe(isOffered);
});

test("who has closed it isn't asked again", async () => {
  const safari = `${IPHONE} Version/18.0 Mobile/15E148 Safari/604.1`;
  const host = await prompt(safari);
  await act(async () => host.querySelector("button")?.click());
  expect(host.textContent).toBe("");
  expect((await prompt(safari)).textContent).toBe("");
});
