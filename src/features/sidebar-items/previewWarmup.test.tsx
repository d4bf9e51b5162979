import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { forgetConversations, readConversation } from "@/entities/conversations/rows";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { hasUnreadMention } from "./messagePreview";
import { type PreviewRefreshCandidate, useChatPreviewsWarmup } from "./previewWarmup";

let asked: string[];
let answer: () => Response | Promise<Response>;

const resetAll = () => Promise.all(resetStepsOf("state").map((step) => step()));
const shownText = (chatId: string) => readConversation(`t:${chatId}`).last?.text;
const message = {
  id: "m1",
  text: "Готово",
  created_date: 50,
  sequence: 1,
  author: { user_id: 1, user_name: "Анна" },
};

beforeEach(async () => {
  await resetAll();
  forgetConversations();
  asked = [];
  answer = () => Response.json({ data: [message] });
  vi.stubGlobal("fetch", async (url: string) => {
    asked.push(/chats\/([^/]+)/.exec(url)?.[1] ?? "");
    return answer();
  });
  provideTestToken();
});

function Warmup({ candidates }: { candidates: PreviewRefreshCandidate[] }) {
  useChatPreviewsWarmup("t", candidates);
  return null;
}

async function openList() {
  const client = new QueryClient();
  const list = (candidates: PreviewRefreshCandidate[]) => (
    <QueryClientProvider client={client}>
      <Warmup candidates={candidates} />
    </QueryClientProvider>
  );
  const { show } = await showOnTestPage(list([]));
  return async (ids: string[], ts = 100) => {
    const before = asked.length;
    await show(list(ids.map((id) => ({ id, reason: "lag", ts, activityTs: 0, unreadCount: 0 }))));
    await act(() => new Promise((resolve) => setTimeout(resolve, 20)));
    return asked.slice(before);
  };
}

test("chats without a preview are looked up once each, a dozen at a time", async () => {
  const change = await openList();
  const many = Array.from({ length: 20 }, (_, index) => `c${index}`);
  expect(await change(many)).toEqual(many.slice(0, 12));
  expect(shownText("c0")).toBe("Анна: Готово");
  expect(await change(["c0"])).toEqual([]);
  expect(await change(["c0"], 200)).toEqual(["c0"]);
});

test("a failed look-up is tried again, and one that ends after a sign-out shows nothing", async () => {
  const change = await openList();
  answer = () => Response.json({}, { status: 400 });
  await change(["a"]);
  let finish = (_: Response) => {};
  answer = () => new Promise((resolve) => (finish = resolve));
  expect(await change(["a", "b"])).toEqual(["a"]);
  await resetAll();
  finish(Response.json({ data: [message] }));
  expect(await change(["a"])).not.toContain("b");
  expect(shownText("a")).toBeUndefined();
});

test.each([
  ["a mention among the unread", 2, ["", "@[user:7]"], true],
  ["everybody", 1, ["@[all] сюда"], true],
  ["one that was read", 1, ["", "@[user:7]"], false],
  ["one before the viewer's own message", 3, ["", "own", "@[user:7]"], false],
])("a chat calls the viewer: %s", (_, unreadCount, newestFirst, expected) => {
  const messages = newestFirst.map((text, index) => ({
    text,
    authorId: text === "own" ? "7" : "1",
    createdAt: 0,
    sequence: 10 - index,
  }));
  expect(hasUnreadMention(messages, unreadCount, ["7"])).toBe(expected);
});
