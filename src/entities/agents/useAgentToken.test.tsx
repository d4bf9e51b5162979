import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useAgentToken } from "./queries";

function Answer() {
  const { token, isError } = useAgentToken("1", "shifts");
  return token ?? (isError ? "refused" : "asking");
}

test("the page of an agent opens by itself once the service gives its token", async () => {
  provideTestToken();
  useTeamsStore.setState({ list: [{ id: "1" }] as never });
  const answer = { data: { tokens: [{ agent_id: "shifts", token: "let-me-in" }] } };
  let isAway = true;
  vi.stubGlobal("fetch", async () => Response.json(answer, { status: isAway ? 500 : 200 }));
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <Answer />
    </QueryClientProvider>,
  );
  await drawUntil(() => expect(host.textContent).toBe("refused"));
  isAway = false;
  vi.advanceTimersByTime(30_000);
  await drawUntil(() => expect(host.textContent).toBe("let-me-in"));
});
