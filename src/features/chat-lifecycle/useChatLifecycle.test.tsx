import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { serveTests } from "@/shared/lib/testService";
import { useChatLifecycle } from "./useChatLifecycle";

const { control, place, signIn } = serveTests();
let offered: ThreadCallbacks = {};

function Offers({ chatId }: { chatId: string }) {
  offered = useChatLifecycle({ teamId: "default", chatId, onClose() {} }).callbacks;
  return null;
}

test("only its owner is offered to move a group into a stream", async () => {
  await signIn("owner");
  await useViewerStore.getState().init();
  const [owner, kira] = [place("owner").id, place("kira").id];
  const chats = "/as/kira/client-api/chats";
  const group = { type: "GROUP_CHAT", title: "Пироги", user_ids: [owner] };
  const { id } = (await control("POST", chats, group)) as { id: string };
  await control("PATCH", `${chats}/${id}`, { admin_ids: [owner] });
  const client = new QueryClient();
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={client}>
      <MemoryRouter>
        <ThreadDataProvider teamId="default" threadId={id} resource="chat">
          <Offers chatId={id} />
        </ThreadDataProvider>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(offered.onLeaveChat).toBeDefined());
  expect(offered.onConvertChat).toBeUndefined();

  await control("PATCH", `${chats}/${id}`, { owner_id: owner, admin_ids: [kira] });
  await client.invalidateQueries();
  await vi.waitFor(() => expect(offered.onConvertChat).toBeDefined());
});
