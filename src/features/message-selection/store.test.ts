import { beforeEach, expect, test } from "vitest";
import { copiedText } from "./copiedText";
import { type MessageSnapshot, registerSelectableSnapshot, useMessageSelectionStore } from "./store";

const store = useMessageSelectionStore.getState;
const scope = { kind: "stream-thread", threadId: "a" } as const;
const snapshot = (time: number, given: Partial<MessageSnapshot> = {}): MessageSnapshot => ({
  uuid: `m${time}`,
  authorName: "Анна",
  hasAttachments: false,
  scope,
  createdAt: time,
  ...given,
});
const show = (from: number, to: number) => {
  for (let time = from; time <= to; time++) registerSelectableSnapshot(snapshot(time));
};
const chosen = () => [...store().selectedSnapshots.keys()].join(" ");

beforeEach(() => store().enterSelection(scope));

test("a range adds what was shown in between, in its order, and takes nothing away", () => {
  show(1, 5);
  registerSelectableSnapshot(snapshot(3, { uuid: "elsewhere", scope: { ...scope, threadId: "b" } }));
  store().toggleMessage(snapshot(4));
  store().toggleMessage(snapshot(5));
  store().selectRange(snapshot(2));
  expect(chosen()).toBe("m4 m5 m2 m3");
});

test("Shift chooses one message when none was chosen before", () => {
  show(1, 5);
  store().selectRange(snapshot(3));
  expect(chosen()).toBe("m3");
});

test("no more than 100 are chosen, one by one or by a range", () => {
  show(1, 150);
  store().toggleMessage(snapshot(120));
  store().toggleMessage(snapshot(1));
  store().selectRange(snapshot(150));
  expect(store().selectedSnapshots.size).toBe(100);
  store().toggleMessage(snapshot(140));
  expect(store()).toMatchObject({ anchorUuid: "m150", selectedSnapshots: { size: 100 } });
});

test("a message that somebody deletes is not chosen any more", () => {
  show(1, 3);
  store().toggleMessage(snapshot(1));
  store().toggleMessage(snapshot(3));
  store().dropMessage("m2");
  store().selectRange(snapshot(1));
  store().dropMessage("m3");
  expect(chosen()).toBe("m1");
});

test("messages that were chosen from below are forwarded as they were written", () => {
  for (const time of [3, 1, 2]) store().toggleMessage(snapshot(time));
  store().openDialog();
  expect(store().dialogSources.map(({ uuid }) => uuid)).toEqual(["m1", "m2", "m3"]);
});

test("a cancelled dialog keeps its messages, a finished one doesn't", () => {
  store().toggleMessage(snapshot(1));
  store().openDialog();
  expect(store()).toMatchObject({
    isSelectionMode: false,
    isDialogOpen: true,
    selectedSnapshots: { size: 0 },
  });
  store().closeDialog("cancel");
  expect(store().dialogSources).toHaveLength(1);
  store().closeDialog("done");
  expect(store().dialogSources).toEqual([]);
});

test("copied messages name each speaker once in a row", () => {
  const said = (authorName: string, textPreview?: string) => snapshot(1, { authorName, textPreview });
  expect(
    copiedText([said("Анна", "Привет"), said("Анна", "Где все?"), said("Анна"), said("Борис", "Едем")]),
  ).toBe("Анна:\nПривет\n\nГде все?\n\nБорис:\nЕдем");
  expect(copiedText([said("Анна", "Привет"), said("Борис", " ")])).toBe("Привет");
});
