import { expect, test, vi } from "vitest";
import type { MessageAttachment } from "@/entities/attachments/records";
import { parseCallCard } from "@/entities/messages/callCard";
import { groupCallLooseFiles, looseCallFiles } from "./callFiles";
import { recordingSliderKeyHandler } from "./RecordingSlider";

test.each([
  ["ArrowRight", false, 15_000],
  ["ArrowUp", true, 40_000],
  ["ArrowLeft", true, 0],
  ["Home", false, 2000],
  ["End", false, 60_000],
  ["Tab", false, null],
  ["Enter", false, null],
])("%s (with Shift: %s) winds from 10 s to %s ms", (key, shiftKey, t) => {
  const onSeek = vi.fn();
  const preventDefault = vi.fn();
  recordingSliderKeyHandler({ t: 10_000, start: 2000, duration: 60_000, onSeek })({
    key,
    shiftKey,
    preventDefault,
  });
  expect(onSeek.mock.calls).toEqual(t === null ? [] : [[t]]);
  expect(preventDefault).toHaveBeenCalledTimes(t === null ? 0 : 1);
});

test("only what isn't part of the recording gets a chip: one for all videos, one for copies of a file", () => {
  const card = parseCallCard({
    call_id: "1",
    files: [{ file_id: "1", kind: "audio", status: "stored", attachment_id: "SOUND" }],
  });
  const file = (id: string, name: string, extension: string): MessageAttachment => ({
    id,
    type: "file",
    name,
    extension,
  });
  const files = [
    file("sound", "запись", "ogg"),
    file("1", "План", "pdf"),
    file("2", "план", "PDF"),
    file("3", "экран", "mp4"),
    file("4", "камера", "webm"),
  ];
  if (!card) throw new Error("The card is broken");
  const groups = groupCallLooseFiles(looseCallFiles(card, files));
  expect(groups.map(({ kind, attachments }) => [kind, attachments.map(({ id }) => id)])).toEqual([
    ["file", ["1", "2"]],
    ["video", ["3", "4"]],
  ]);
});
