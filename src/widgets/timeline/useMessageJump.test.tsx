import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useQuotedMessageJump } from "./useMessageJump";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface View {
  standsAt?: string;
  jump?: (messageId: string, signal: AbortSignal) => Promise<boolean | null>;
}

/** A conversation of which only these messages are loaded. */
function Chat({ ids, view }: { ids: string[]; view: View }) {
  const { jumpToMessage } = useQuotedMessageJump({
    scrollToMessage(id) {
      if (ids.includes(id)) view.standsAt = id;
      return ids.includes(id);
    },
    messageCount: ids.length,
    canLoadMore: true,
    isLoadingMore: false,
    onOpenAround: async () => "opened",
  });
  view.jump = jumpToMessage;
  return null;
}

test("the history around a distant message never shows before the view stands at it", async () => {
  const view: View = {};
  const { show } = await showOnTestPage(<Chat ids={["new"]} view={view} />);
  const isFound = view.jump?.("old", new AbortController().signal);
  await show(<Chat ids={["old"]} view={view} />);
  expect(view.standsAt).toBe("old");
  await act(() => vi.advanceTimersByTimeAsync(50));
  expect(await isFound).toBe(true);
});

test("who goes elsewhere while a distant message is looked for is not taken there any more", async () => {
  const view: View = {};
  const { show } = await showOnTestPage(<Chat ids={["new"]} view={view} />);
  const move = new AbortController();
  const isFound = view.jump?.("old", move.signal);
  move.abort();
  await show(<Chat ids={["old"]} view={view} />);
  expect(view.standsAt).toBeUndefined();
  expect(await isFound).toBeNull();
});
