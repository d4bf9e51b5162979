import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { type DeleteStreamFlow, useDeleteStreamFlow } from "./useDeleteStreamFlow";

const STREAM = { teamId: "default", streamId: "5", streamName: "Кухня" };

let removal: DeleteStreamFlow;
let asked: string[];
let answers: Response[];
const onSuccess = vi.fn();
const onPartialSuccess = vi.fn();

function Host() {
  removal = useDeleteStreamFlow({ hasTargets: () => true, onSuccess, onPartialSuccess });
  return null;
}

const moved = (partial: boolean) => Response.json({ data: { partial, migrated_count: 3 } });
const refused = (status: number) => Response.json({ message: "занято" }, { status });
const confirm = () => act(async () => removal.confirm());

beforeEach(async () => {
  vi.clearAllMocks();
  asked = [];
  provideTestToken();
  vi.stubGlobal("fetch", async (_url: string, { method }: RequestInit) => {
    asked.push(String(method));
    return answers.shift();
  });
  await showOnTestPage(<Host />);
  await act(async () => removal.request(STREAM));
  await act(async () => removal.setTargetStream("6"));
  await act(async () => removal.setTargetStatus("1"));
});

test("chats that did not all move are moved again, and those that did are not", async () => {
  answers = [moved(true), moved(false), refused(409), new Response(null, { status: 204 })];
  await confirm();
  expect(removal.flow?.error).toMatch(/^Перенесены не все чаты/);
  await confirm();
  expect(removal.flow).toMatchObject({ migratedCount: 3, error: "Не удалось удалить команду: занято" });
  await act(async () => removal.setTargetStream("7"));
  await confirm();
  expect(asked).toEqual(["PUT", "PUT", "DELETE", "DELETE"]);
  expect(onSuccess).toHaveBeenCalledWith({ ...STREAM, targetStreamId: "6", migratedCount: 3 });
});

test("who gives up after the move hears where the chats are", async () => {
  answers = [moved(false), refused(409)];
  await confirm();
  await act(async () => removal.close());
  expect(onPartialSuccess.mock.lastCall?.[0]).toMatchObject({ targetStreamId: "6", migratedCount: 3 });
  expect(removal.flow).toBeNull();
});

test("a stream without a name is not deleted by an empty confirmation", async () => {
  await act(async () => removal.request({ ...STREAM, streamName: "" }));
  await act(async () => removal.setMode("purge"));
  await confirm();
  expect(asked).toEqual([]);
});
