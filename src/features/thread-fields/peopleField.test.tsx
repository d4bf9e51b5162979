import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getStream } from "@/entities/streams/api";
import { createThreadActions } from "@/entities/streams/threadActions";
import { getThread } from "@/entities/threads/api";
import { useViewerStore } from "@/entities/users/viewerStore";
import { ThreadDataProvider } from "@/features/conversation/ThreadDataProvider";
import { ThreadCallbacksProvider } from "@/features/conversation/threadCallbacks";
import { setCurrentContour } from "@/shared/config/contours";
import { threadTopicFor } from "@/shared/lib/addresses/topics";
import { serveTests } from "@/shared/lib/testService";
import { CustomFieldRows } from "./CustomFieldRows";

const TEAM = "1";
const { control, joined, place, signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
const [BORIS, OLGA, VERA, KIRA] = [50002, 50014, 50003, 50008];
let fieldId: string;

const saveAsAdmin = (...people: number[]) =>
  control("PATCH", `/as/admin/client-api${place("dev-3").path}`, {
    custom_fields: [{ field_id: Number(fieldId), value: people }],
  });

beforeEach(async () => {
  await signIn();
  await useViewerStore.getState().init();
  client.clear();
  const { customFields } = await getStream(TEAM, place("dev").id);
  fieldId = customFields.find(({ type }) => type === "USERS")?.id ?? "";
  await saveAsAdmin(BORIS, OLGA);
});

test("who opens the list of people and closes it again takes out nobody whom a colleague has added", async () => {
  const { id: threadId, stream_id: streamId } = place("dev-3");
  const onChangeCustomFields = vi.fn();
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={client}>
      <ThreadDataProvider teamId={TEAM} threadId={threadId} streamId={streamId}>
        <ThreadCallbacksProvider value={{ onChangeCustomFields }}>
          <CustomFieldRows />
        </ThreadCallbacksProvider>
      </ThreadDataProvider>
    </QueryClientProvider>,
  );
  const field = () => page.querySelector<HTMLElement>("[aria-label^='Наблюдают: ']");
  await vi.waitFor(() => expect(field()?.textContent).toContain("Борис"));
  await joined(threadTopicFor("thread", threadId, streamId));
  field()?.click();
  const save = () =>
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.startsWith("Сохранить"));
  await vi.waitFor(() => expect(save()?.textContent).toBe("Сохранить 2"));
  await saveAsAdmin(BORIS, OLGA, KIRA);
  await vi.waitFor(() => expect(field()?.textContent).toContain("Кира"));
  expect(save()?.textContent).toBe("Сохранить 3");
  save()?.click();
  await vi.waitFor(() => expect(save()).toBeUndefined());
  expect(onChangeCustomFields).not.toHaveBeenCalled();
});

test("who changes such a list keeps whom a colleague has just added", async () => {
  const { id, stream_id: streamId = "" } = place("dev-3");
  await saveAsAdmin(BORIS, OLGA, KIRA);
  const change = { field_id: fieldId, value: [OLGA, VERA], before: [BORIS, OLGA] };
  await createThreadActions(client, { teamId: TEAM, streamId }).changeCustomFields(id, [change]);
  const fields = (await getThread(TEAM, id, { streamId }))?.customFields;
  const saved = fields?.find((field) => field.fieldId === fieldId)?.value;
  expect(new Set(saved as number[])).toEqual(new Set([OLGA, KIRA, VERA]));
});
