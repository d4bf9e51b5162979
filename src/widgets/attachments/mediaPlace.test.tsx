import { act } from "react";
import { expect, test, vi } from "vitest";
import { buildDesktopMediaUrl } from "@/shared/lib/media-cache/desktopMediaCache";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { MediaPlace } from "./MediaPlace";

const ADDRESS = "https://files.example/1";

test.each([
  ["comes by itself once the storage is back", ADDRESS, 2, true],
  ["comes so in the desktop application, too", buildDesktopMediaUrl("1", ADDRESS), 2, true],
  ["isn't tried again when the storage was there", ADDRESS, 0, false],
])("a picture that can't be loaded %s", async (_, src, failures, isBack) => {
  vi.useFakeTimers();
  const asked = vi.fn(async (url: string) => {
    if (url !== ADDRESS || asked.mock.calls.length <= failures) throw new TypeError("Failed to fetch");
  });
  vi.stubGlobal("fetch", asked);
  const file = { src, ref: () => {}, unavailable: null } as never;
  const { host } = await showOnTestPage(
    <MediaPlace teamId="team" threadId="thread" attachment={{ id: "1", type: "media" }} file={file}>
      {(_, giveUp) => <button type="button" aria-label="Кот" onClick={giveUp} />}
    </MediaPlace>,
  );
  const picture = () => host.querySelector<HTMLElement>("[aria-label=Кот]");
  await act(async () => picture()?.click());
  expect(picture()).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect([picture() !== null, asked.mock.calls.length]).toEqual([isBack, failures + 1]);
  vi.useRealTimers();
});
