import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { mapDtoToThreadMessage } from "@/entities/messages/records";
import { ApiError } from "@/shared/lib/http/ApiError";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { pickThreadAdapter } from "./adapter";
import { useActionCardJanitor } from "./useActionCardJanitor";

const NOW = 1_760_000_000_000;
const ANSWER = "```qlo-action\n{}\n```";
const scope = { teamId: asTeamId("t"), threadId: toThreadId("5"), streamId: null };
const buildScope = () => scope;

const message = (id: string, ageS: number, fields: object = {}) => ({
  ...mapDtoToThreadMessage({ id, text: ANSWER, author: { kind: "user", id: 1, name: "Анна" } }, "5"),
  createdAt: NOW - ageS * 1000,
  ...fields,
});

const messages = [
  message("young", 119),
  message("word", 300, { text: "Привет" }),
  message("theirs", 300, { authorId: 2 }),
  message("unsent", 300, { clientId: "unsent", serverId: undefined }),
  ...["gone", "offline", "a", "b", "c", "d"].map((id) => message(id, 300)),
];
const deleteMessage = vi.fn(async (_scope: unknown, id: string) => {
  if (id === "gone") throw new ApiError({ status: 404, url: "" });
  if (id === "offline") throw new TypeError("Failed to fetch");
});
const adapter = { ...pickThreadAdapter("thread"), deleteMessage };

function Screen() {
  useActionCardJanitor({
    adapter,
    buildScope,
    messages,
    enabled: true,
    chatId: "5",
    viewerId: "1",
  });
  return null;
}

afterEach(() => void vi.useRealTimers());

test("the viewer's answers to cards go after two minutes, a few at a time, and none is tried for ever", async () => {
  vi.useFakeTimers({ now: NOW });
  vi.spyOn(console, "error").mockImplementation(() => {});
  const root = createRoot(document.createElement("div"));
  flushSync(() =>
    root.render(
      <QueryClientProvider client={new QueryClient()}>
        <Screen />
      </QueryClientProvider>,
    ),
  );
  const deleted = () => deleteMessage.mock.calls.splice(0).map(([, id]) => id);
  await vi.advanceTimersByTimeAsync(500);
  expect(deleted()).toEqual(["gone", "offline", "a", "b", "c"]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(deleted()).toEqual(["young", "offline", "d"]);
  root.unmount();
});
