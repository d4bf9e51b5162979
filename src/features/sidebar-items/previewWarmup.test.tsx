/*
 * Drives the warm-up hook through a mounted component while a stubbed `fetch` notes the chat id of
 * each request. `openList` mounts the list empty and returns a function that shows it again with
 * other candidates, `asksFor` waits for the expected requests, and `shownText` reads what reached
 * the conversation rows. The last test checks the mention search by itself, without the hook.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { forgetConversations, readConversation } from "@/entities/conversations/rows";
import { hasUnreadMention } from "@/entities/team-overview/messagePreview";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { type PreviewRefreshCandidate, useChatPreviewsWarmup } from "./previewWarmup";

/**
 * `asked` holds the ids in the order of the requests. `answer` is read at each request, so a test
 * can swap it halfway.
 */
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
    // A request for any other address leaves an empty string here, which makes the next comparison
    // fail.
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
  // The same client and component stay mounted, so later calls change the candidates instead of
  // starting over.
  const { show } = await showOnTestPage(list([]));
  return (ids: string[], ts = 100) =>
    show(list(ids.map((id) => ({ id, reason: "lag", ts, activityTs: 0, unreadCount: 0 }))));
}

async function asksFor(...ids: string[]) {
  await act(() => vi.waitFor(() => expect(asked).toEqual(ids)));
  // Emptied so that the next check sees just the requests made after this one.
  asked = [];
}

test("chats without a preview are looked up once each, a dozen at a time", async () => {
  const change = await openList();
  const many = Array.from({ length: 20 }, (_, index) => `c${index}`);
  await change(many);
  await asksFor(...many.slice(0, 12));
  expect(shownText("c0")).toBe("Анна: Готово");
  await change(["c0", "new"]);
  // "c0" was marked with 100 and comes with 100 again, so "new" alone is due; at 200 it is asked
  // for again.
  await asksFor("new");
  await change(["c0"], 200);
  await asksFor("c0");
});

test("a failed look-up is tried again, and one that ends after a sign-out shows nothing", async () => {
  const change = await openList();
  answer = () => Response.json({}, { status: 400 });
  // One after another: the first has failed when the second is asked for.
  await change(["a", "next"]);
  await asksFor("a", "next");
  let finish = (_: Response) => {};
  answer = () => new Promise((resolve) => (finish = resolve));
  await change(["a", "b"]);
  await asksFor("a");
  await resetAll();
  finish(Response.json({ data: [message] }));
  // Time in which "b", still waiting behind "a", would be requested if the old run went on.
  await act(() => new Promise((resolve) => setTimeout(resolve, 20)));
  expect(asked).toEqual([]);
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
