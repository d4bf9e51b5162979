import { expect, test } from "vitest";
import { mapDtoToThreadMessage } from "@/entities/messages/records";
import { mentionToken } from "@/entities/messages/text";
import type { PersonId } from "@/shared/lib/wire/ids";
import { shouldPlayReceivedSound } from "./receivedSound";

const message = (author: number, fields: object = {}) =>
  mapDtoToThreadMessage({ id: "m", author: { kind: "user", id: author, name: "" }, ...fields }, "5");
const own = message(1, { id: "own" });
const hearing = {
  viewerId: "1",
  viewerUuid: "anna" as PersonId,
  isMuted: false,
  notificationType: null,
  cached: { pages: [[own]], pageParams: [null] },
};
const onlyMentions = { notificationType: "MENTIONS" } as const;

test.each([
  ["somebody's", message(2), {}, true],
  ["the viewer's own", message(1), {}, false],
  ["one in a muted chat", message(2), { isMuted: true }, false],
  ["any other where only mentions count", message(2, { text: "Привет" }), onlyMentions, false],
  ["a mention", message(2, { text: mentionToken("user", "1") }), onlyMentions, true],
  [
    "a mention by the person's own id",
    message(2, { text: mentionToken("user", "anna") }),
    onlyMentions,
    true,
  ],
  ["a reply to the viewer", message(2, { replied_message_id: "own" }), onlyMentions, true],
])("%s message is heard or not", (_name, received, place, isHeard) => {
  expect(shouldPlayReceivedSound(received, { ...hearing, ...place })).toBe(isHeard);
});
