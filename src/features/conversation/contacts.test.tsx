import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useCreateThreadContact, useUpdateThreadContact } from "./contactMutations";
import { DeleteContactDialog } from "./DeleteContactDialog";
import { ThreadDataProvider } from "./ThreadDataProvider";
import { type ThreadContactsData, useThreadData } from "./threadData";

const { control, place, signIn } = serveTests();
const onClose = vi.fn();
let contacts: ThreadContactsData | undefined;
let changes: {
  creation: ReturnType<typeof useCreateThreadContact>;
  update: ReturnType<typeof useUpdateThreadContact>;
};

function Contacts({ threadId }: { threadId: string }) {
  contacts = useThreadData((data) => data.contacts);
  changes = {
    creation: useCreateThreadContact("default", threadId),
    update: useUpdateThreadContact("default", threadId),
  };
  const [contact] = contacts?.list ?? [];
  return contact ? <DeleteContactDialog contact={contact} onClose={onClose} /> : null;
}

test("a contact of a chat is made, renamed and deleted, and stays when the service refuses", async () => {
  await signIn("owner");
  await useViewerStore.getState().init();
  const { id, stream_id: streamId } = place("dev-1");
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <ThreadDataProvider teamId="default" threadId={id} streamId={streamId}>
        <Contacts threadId={id} />
      </ThreadDataProvider>
    </QueryClientProvider>,
  );
  const names = () => contacts?.list.map(({ name }) => name);
  const until = (check: () => void) => act(() => vi.waitFor(check));
  await act(() => changes.creation.mutateAsync({ name: "Пекарня", fields: {} }));
  await until(() => expect(names()).toEqual(["Пекарня"]));
  const contact = contacts?.list[0]?.id ?? "";
  await act(() => changes.update.mutateAsync({ id: contact, name: "Пекарня на Лесной", fields: {} }));
  await until(() => expect(names()).toEqual(["Пекарня на Лесной"]));

  const confirm = () =>
    act(async () =>
      [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Удалить")?.click(),
    );
  await control("POST", "/rules", { method: "DELETE", path: "**/contacts/*", status: 403 });
  vi.spyOn(console, "error").mockReturnValue();
  await confirm();
  await until(() => expect(document.querySelector("[role=alert]")?.textContent).toBeTruthy());
  expect(onClose).not.toHaveBeenCalled();
  await confirm();
  await until(() => expect(onClose).toHaveBeenCalledOnce());
  await until(() => expect(names()).toEqual([]));
});
