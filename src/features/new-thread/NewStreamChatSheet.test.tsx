import { QueryClientProvider } from "@tanstack/react-query";
import { act, useState } from "react";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { setCurrentContour } from "@/shared/config/contours";
import { queryClient } from "@/shared/lib/query/queryClient";
import { serveTests } from "@/shared/lib/testService";
import { Dialog } from "@/shared/ui/Dialog";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { NewStreamChatSheet } from "./NewStreamChatSheet";

const close = vi.fn();

function Sheet({ teamId, streamId }: { teamId: string; streamId: string }) {
  const [isCreating, setIsCreating] = useState(false);
  const form = { teamId, streamId, isCreating, onCreatingChange: setIsCreating, onClose: close };
  return (
    <Dialog open>
      <NewStreamChatSheet {...form} />
    </Dialog>
  );
}

const texts = (role: string) =>
  [...document.querySelectorAll(`[role=dialog] ${role}`)].map((button) => button.textContent ?? "");
let clientX = 0;
/** Rows begin with the initials of their people. Each press is in another place: it is no double one. */
const press = (text: string) =>
  act(async () => {
    clientX += 100;
    const buttons = [...document.querySelectorAll("[role=dialog] button")];
    const button = buttons.find(({ textContent }) => textContent?.endsWith(text));
    button?.dispatchEvent(new MouseEvent("click", { bubbles: true, clientX }));
  });

const swipeDown = () =>
  act(async () => {
    const header = document.querySelector("[role=dialog] header");
    for (const [type, clientY] of [
      ["down", 0],
      ["up", 200],
    ] as const)
      header?.dispatchEvent(
        new PointerEvent(`pointer${type}`, { bubbles: true, pointerType: "touch", clientY }),
      );
  });

async function open(teamId: string, streamId: string) {
  queryClient.clear();
  await useViewerStore.getState().init(true);
  await showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <Sheet teamId={teamId} streamId={streamId} />
    </QueryClientProvider>,
  );
}

describe("where each workspace numbers its people anew", () => {
  const { place, signIn } = serveTests({ kind: "registry" });
  beforeEach(() => setCurrentContour("legacy"));
  afterEach(() => setCurrentContour(null));

  test("one may answer for the chat oneself, but doesn't take oneself along", async () => {
    await signIn();
    await open("1", place("dev").id);
    await press("Не назначен");
    await drawUntil(() => expect(texts("button")).toContain("ААнна"));
    await press("Участники");
    expect(texts("[role=checkbox]")).toContain("ББорис");
    expect(texts("button")).not.toContain("ААнна");
  });
});

describe("where streams have members", () => {
  const { control, place, signIn } = serveTests();

  test("a slip of the finger closes the sheet only while nothing is chosen", async () => {
    await signIn("olga");
    await open("default", place("dev").id);
    await swipeDown();
    expect(close).toHaveBeenCalledOnce();
    await press("Участники");
    await drawUntil(() => expect(texts("[role=checkbox]")).toContain("ВВера"));
    await press("Вера");
    await swipeDown();
    expect(close).toHaveBeenCalledOnce();
  });

  test("whoever leaves the stream while the chat is being entered isn't counted any more", async () => {
    await signIn("olga");
    const { id } = place("dev");
    await open("default", id);
    await press("Участники");
    await drawUntil(() => expect(texts("[role=checkbox]")).toContain("ВВера"));
    // She is no administrator, and can't ask in people from outside.
    expect(texts("[role=checkbox]").join()).not.toContain("Глеб");
    await press("Вера");
    await press("Борис");
    expect(texts("button")).toContain("2 участника");
    await control("DELETE", `/as/admin/client-api/streams/${id}/users/${place("member").id}`);
    await act(() => queryClient.invalidateQueries());
    await drawUntil(() => expect(texts("button")).toContain("1 участник"));
  });
});
