import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot, type Root } from "react-dom/client";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import type { ThreadRelationsData } from "./relationEntry";
import { useThreadRelations } from "./useThreadRelations";

const TEAM = "1";

// Here a chat itself lists its relations, and every change sends the whole list.
const { control, place, signIn } = serveTests({ kind: "registry" });
const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
let root: Root;
let shown: ThreadRelationsData;
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));
beforeEach(async () => {
  await signIn();
  root = createRoot(document.createElement("div"));
});
afterEach(() => {
  root.unmount();
  client.clear();
});

function Screen() {
  const { id, stream_id: streamId } = place("related");
  const details = useThreadDetailsQuery(TEAM, id, { streamId }).data;
  const seen = {
    teamId: TEAM,
    threadId: id,
    resolvedStreamId: streamId,
    canViewRelations: true,
    isReady: true,
  };
  shown = useThreadRelations({ ...seen, details });
  return null;
}

const titles = () => shown.list?.map(({ title }) => title).sort();
const SEEDED = ["Марина", "Обеды", "Печать чека на кухне"];

async function open(): Promise<void> {
  root.render(
    <QueryClientProvider client={client}>
      <Screen />
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(titles()).toEqual(SEEDED));
}

/** From the other chat. */
const relateAsAdmin = (key: string) =>
  control("PATCH", `/as/admin/client-api${place(key).path}`, {
    relation_thread_ids: [Number(place("related").id)],
  });

const countChanges = async () => {
  const requests = (await control("GET", "/log?kind=request")) as { method: string }[];
  return requests.filter(({ method }) => method === "PATCH").length;
};

test("who changes relations keeps those that a colleague has just made, and those with a bridge's dialogs", async () => {
  await open();
  await relateAsAdmin("dev-1");
  await shown.onAddRelation(place("sales-1").id);
  await vi.waitFor(() => expect(titles()).toHaveLength(SEEDED.length + 2));
  expect(titles()).toEqual(expect.arrayContaining(SEEDED));

  const before = await countChanges();
  await shown.onAddRelation(place("dev-1").id);
  expect(await countChanges()).toBe(before);

  const dialog = shown.list?.find(({ isOfBridge }) => isOfBridge);
  await shown.onRemoveChannelRelation(dialog?.channel?.id ?? "", dialog?.id ?? "");
  await vi.waitFor(() => expect(titles()).toHaveLength(SEEDED.length + 1));
  expect(titles()).not.toContain("Марина");
});
