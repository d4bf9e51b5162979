import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { createSampleConversation } from "@/features/sample-conversation/sampleConversation";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { UserCardActionsContext } from "@/features/user-card/userCardActions";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useThreadViewModel } from "./useThreadViewModel";

const AUTHOR = "0a1b2c3d-0a1b-0a1b-0a1b-0a1b2c3d4e5f";

function Answer() {
  const { offers } = useThreadViewModel(() => {});
  return <button type="button" onClick={() => offers.replyPrivately?.("theirs")} />;
}

test("a private answer quotes the names of those whom the other chat need not know", async () => {
  const openChat = vi.fn(async () => {});
  const theirs = sampleMessage({ id: "theirs", authorId: AUTHOR, text: "Спроси @[user:3], да" });
  const { host } = await showOnTestPage(
    <MemoryRouter>
      <UserCardActionsContext value={{ openChat }}>
        <SampleThread conversation={createSampleConversation({ messages: [theirs] })}>
          <Answer />
        </SampleThread>
      </UserCardActionsContext>
    </MemoryRouter>,
  );
  host.querySelector("button")?.click();
  expect(openChat).toHaveBeenCalledWith(AUTHOR, theirs.authorName, "> Спроси @Ольга Ким, да\n\n");
});
