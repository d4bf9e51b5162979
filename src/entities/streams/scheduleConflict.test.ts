// @vitest-environment jsdom

import { QueryClient } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import type { PersonId } from "@/shared/lib/wire/ids";
import { checkScheduleConflict, findScheduleConflicts } from "./scheduleConflict";

const june = (day: number) => Date.UTC(2026, 5, day);
const plan = { startFieldId: "9", statuses: [{ id: "3", isDoneThreads: true }, { id: "1" }] };
const planned = (from: number, to: number, people: string[], given = {}) => ({
  id: "b",
  deadline: june(to),
  customFields: [{ fieldId: "9", value: june(from) }],
  users: people.map((id) => ({ id })),
  ...given,
});

test.each([
  ["runs into it", planned(4, 9, ["anna"]), ["anna"]],
  ["begins when it ends", planned(5, 9, ["anna"]), []],
  ["is done", planned(4, 9, ["anna"], { status: { id: "3" } }), []],
  ["is the same one", planned(4, 9, ["anna"], { id: "a" }), []],
  ["has no beginning", planned(4, 9, ["anna"], { customFields: [] }), []],
  [
    "keeps others busy, and the one responsible",
    planned(4, 9, ["ilya"], { responsibleUser: { id: "gleb" } }),
    ["gleb"],
  ],
])("of the people in a chat, another one that %s keeps busy: %#", (_, other, busy) => {
  expect(findScheduleConflicts(planned(1, 5, ["anna", "gleb"], { id: "a" }), [other], plan)).toEqual(busy);
});

function serve(thread: object, others: object[]) {
  provideTestToken();
  useViewerStore.setState({ viewer: { uuid: "me" as PersonId, name: "Анна", authMethods: [] } });
  onTestFinished(() => useViewerStore.getState().reset());
  const warn = vi.spyOn(appToast, "warning").mockReturnValue();
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (address: string) => {
    const { pathname } = new URL(address, "http://localhost");
    asked.push(pathname.replace(/.*\/streams/, ""));
    if (pathname.endsWith("/threads/7")) return Response.json({ data: thread });
    if (pathname.endsWith("/threads")) return Response.json({ data: { threads: others } });
    return Response.json({
      data: { id: 5, custom_fields: [{ id: 9, name: "start_date", type: "DATETIME" }] },
    });
  });
  return { warn, asked };
}

const users = ["me", "u1", "u2", "u3", "u4"].map((id) => ({ id, name: `Имя ${id}` }));
const wire = { id: 7, users, deadline: june(5), custom_fields: [{ field_id: 9, value: String(june(1)) }] };
const place = { teamId: "t", streamId: "5", threadId: "7" };

test("the warning names the viewer first, and no more than three", async () => {
  const { warn } = serve(wire, [{ ...wire, id: 8 }]);
  await checkScheduleConflict(new QueryClient(), place);
  expect(warn).toHaveBeenCalledWith(
    "Пересечение по времени",
    expect.objectContaining({ description: "Вы, Имя u1, Имя u2 и ещё 2" }),
  );
});

test("nobody is looked for when the chat ends before it begins", async () => {
  const { warn, asked } = serve({ ...wire, deadline: june(1) }, [{ ...wire, id: 8 }]);
  await checkScheduleConflict(new QueryClient(), place);
  expect(asked).toEqual(["/5/threads/7", "/5"]);
  expect(warn).not.toHaveBeenCalled();
});
