import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { CallInviteRail } from "./CallInviteRail";

const { control, place, signIn } = serveTests();

const press = (text: string) =>
  act(async () =>
    [...document.querySelectorAll<HTMLElement>("button, [role=option]")]
      .find(({ textContent }) => textContent.endsWith(text))
      ?.click(),
  );
const shows = (text: string) => drawUntil(() => expect(document.body.textContent).toContain(text));

test("who can't be called because he isn't in the chat is offered a link", async () => {
  await signIn();
  await control("POST", "/calls/kira-chat", { do: "start", user: "owner" });
  const threadId = place("kira-chat").id;
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <CallInviteRail
        place={{ teamId: "default", threadId, streamId: null, kind: "chat", title: "Кира" }}
        call={{ threadId, participants: [], isConnected: true, createdAt: 0 }}
        viewerId={place("owner").id}
      />
    </QueryClientProvider>,
  );
  await shows("Ещё");
  await press("Ещё");
  await shows("Денис");
  await press("Денис");
  await shows("Денис не в этом чате, но может войти по ссылке");
});
