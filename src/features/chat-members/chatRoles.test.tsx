import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { serveTests } from "@/shared/lib/testService";
import { useChatRoles } from "./useChatRoles";

const { control, place, signIn } = serveTests();
let roles: ReturnType<typeof useChatRoles> | undefined;

function Roles() {
  roles = useChatRoles();
  return null;
}

test("a new administrator takes nothing from the one whom another device has just named", async () => {
  await signIn("owner");
  await useViewerStore.getState().init();
  const [kira, ilya] = ["kira", "ilya"].map((key) => place(key).id);
  const chats = "/as/owner/client-api/chats";
  const group = { type: "GROUP_CHAT", title: "Пироги", user_ids: [kira, ilya] };
  const { id } = (await control("POST", chats, group)) as { id: string };
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={new QueryClient()}>
      <ThreadDataProvider teamId="default" threadId={id} resource="chat">
        <Roles />
      </ThreadDataProvider>
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(roles?.caps.isOwner).toBe(true));

  await control("PATCH", `${chats}/${id}`, { admin_ids: [kira] });
  await roles?.promote(ilya ?? "");
  expect([kira, ilya].map((user) => roles?.caps.memberRole(user))).toEqual(["ADMIN", "ADMIN"]);
});
