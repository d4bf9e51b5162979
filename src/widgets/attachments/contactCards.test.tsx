import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import type { MessageAttachment } from "@/entities/attachments/records";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import MessageAttachments from "./MessageAttachments";

test("when one of several contacts is removed, the others keep their names", async () => {
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      observe() {}
      disconnect() {}
    },
  );
  vi.stubGlobal("fetch", async (url: string) => new Response(`BEGIN:VCARD\nFN:${url.slice(5)}\nEND:VCARD`));
  const client = new QueryClient();
  const file = (name: string, size: number) =>
    ({ id: name, type: "file", name, extension: "vcf", size }) as const;
  const contact = (name: string) => ({ ...file(name, 100), url: `blob:${name}` });
  const message = (...attachments: MessageAttachment[]) => (
    <QueryClientProvider client={client}>
      <MessageAttachments teamId="1" threadId="2" messageId="3" authorName="" attachments={attachments} />
    </QueryClientProvider>
  );
  const tooLargeToRead = file("отдел", 1e6);
  const { host, show } = await showOnTestPage(message(contact("Анна"), contact("Борис"), tooLargeToRead));
  const names = () => [...host.querySelectorAll("bdi")].map(({ textContent }) => textContent);
  await vi.waitFor(() => expect(names()).toEqual(["Анна", "Борис", "отдел.vcf"]));
  await show(message(contact("Борис"), tooLargeToRead));
  expect(names()).toEqual(["Борис", "отдел.vcf"]);
});
