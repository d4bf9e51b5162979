import { act, useEffect } from "react";
import { expect, test, vi } from "vitest";
import { toThreadMessageView } from "@/features/conversation/messageView";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { coverPage } from "@/shared/ui/pageCovers";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useUnseenOnReturn } from "./useUnseenOnReturn";

const list = {
  current: {
    scrollToBottom: vi.fn(),
    scrollToItem: vi.fn(() => true),
    approachItem: () => true,
    releaseBottomPin() {},
    getAnchor: () => null,
  },
};
const { scrollToBottom, scrollToItem } = list.current;

let returned: ReturnType<typeof useUnseenOnReturn>;

interface ChatProps {
  /** A letter for each message. */
  ids: string;
  isAtBottom?: boolean;
  isTopicReady?: boolean;
}

function Chat({ ids, isAtBottom = true, isTopicReady = true }: ChatProps) {
  const messages = [...ids].map((id) =>
    toThreadMessageView(sampleMessage({ id, createdAt: id.charCodeAt(0) })),
  );
  const returning = useUnseenOnReturn({ list, messages, isAtBottom, viewerId: "me", isTopicReady });
  useEffect(() => {
    returned = returning;
  });
  return null;
}

function setNetwork(isThere: boolean) {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(isThere);
  act(() => void window.dispatchEvent(new Event(isThere ? "online" : "offline")));
}

test("who was cut off at the end is led to what he has missed, and not on when some of it is deleted", async () => {
  const { show } = await showOnTestPage(<Chat ids="ab" />);
  setNetwork(false);
  setNetwork(true);
  await show(<Chat ids="abdef" />);
  expect(scrollToItem).toHaveBeenCalledTimes(1);
  await show(<Chat ids="abcdef" />);
  expect(scrollToItem).toHaveBeenCalledTimes(2);
  await show(<Chat ids="abef" />);
  expect(scrollToItem).toHaveBeenCalledTimes(2);
});

test("who moves the view among what he has missed isn't taken back when more of it comes", async () => {
  const { show } = await showOnTestPage(<Chat ids="ab" />);
  setNetwork(false);
  setNetwork(true);
  await show(<Chat ids="abd" />);
  vi.clearAllMocks();
  await act(async () => returned.noteMove());
  await show(<Chat ids="abcd" />);
  expect(scrollToItem).not.toHaveBeenCalled();
});

test("who presses a key at the end before the chat is heard again is still led to what he has missed", async () => {
  const { show } = await showOnTestPage(<Chat ids="ab" />);
  setNetwork(false);
  await show(<Chat ids="ab" isTopicReady={false} />);
  setNetwork(true);
  await show(<Chat ids="abc" isTopicReady={false} />);
  vi.clearAllMocks();
  await act(async () => returned.noteMove());
  await show(<Chat ids="abc" />);
  expect(scrollToItem).toHaveBeenCalledOnce();
});

test("who looks back while the line is cut stays there", async () => {
  const { show } = await showOnTestPage(<Chat ids="ab" />);
  vi.clearAllMocks();
  setNetwork(false);
  await show(<Chat ids="ab" isAtBottom={false} />);
  setNetwork(true);
  await show(<Chat ids="abc" isAtBottom={false} />);
  expect(scrollToBottom).not.toHaveBeenCalled();
  expect(scrollToItem).not.toHaveBeenCalled();
});

test.each(["ab", "abc"])(
  "who goes to a message from a dialog gets there, with %j in the chat",
  async (ids) => {
    const { show } = await showOnTestPage(<Chat ids="ab" />);
    vi.clearAllMocks();
    let uncover = () => {};
    await act(async () => {
      uncover = coverPage();
    });
    await show(<Chat ids={ids} />);
    await act(async () => {
      uncover();
      returned.goElsewhere();
    });
    expect(scrollToBottom).not.toHaveBeenCalled();
    expect(scrollToItem).not.toHaveBeenCalled();
  },
);

test("what comes right after a dialog was closed is followed, also where the clock is ahead", async () => {
  const { show } = await showOnTestPage(<Chat ids="ab" />);
  vi.clearAllMocks();
  let uncover = () => {};
  await act(async () => {
    uncover = coverPage();
  });
  await act(async () => uncover());
  await show(<Chat ids="abc" />);
  expect(scrollToItem).not.toHaveBeenCalled();
});
