import { expect, test } from "vitest";
import {
  isIdentityOfUser,
  isSipIdentity,
  parseParticipantIdentity,
  participantIdFromIdentity,
  toCallParticipantId,
} from "./identities";

const UUID = "0F8FAD5B-d9cb-469f-a165-70867728950e";

test.each([
  ["user:5", "user:5", "user:5"],
  ["user:5|%D0%9A%D0%B8%D1%80%D0%B0", "user:5", "user:5"],
  ["5", "user:5", "5"],
  ["guest:ab", "user:ab", "ab"],
  ["agent:7|Анна", "agent:7", "agent:7"],
  ["AI-Agent-Max|Макс", "ai-agent-max", "ai-agent-max"],
  [null, "unknown", "unknown"],
])("%s is one participant on all devices", (identity, team, personal) => {
  expect(participantIdFromIdentity("team", identity)).toBe(team);
  expect(participantIdFromIdentity("global", identity)).toBe(personal);
});

test.each([
  ["user:5|%D0%9A%D0%B8%D1%80%D0%B0", { id: "user:5", name: "Кира" }],
  ["user:5|100%", { id: "user:5", name: "100%" }],
  ["user:5|a1b2c3d4", { id: "user:5", name: "5" }],
  ["guest:ab|Олег|2", { id: "ab", name: "Олег" }],
  ["", { id: "unknown", name: "Участник" }],
])("%s has a name", (identity, participant) => {
  expect(parseParticipantIdentity(identity, "Участник")).toEqual(participant);
});

test.each([
  ["team", "user", UUID, `user:${UUID.toLowerCase()}`],
  ["team", "channel", "channel:4", "channel:4"],
  ["global", "user", "user:5", "5"],
  ["team", "agent", "ai-agent-Max", "ai-agent-max"],
  ["team", "user", null, "unknown"],
] as const)("in a %s call the %s %s is %s", (domain, kind, id, participantId) => {
  expect(toCallParticipantId(domain, kind, id)).toBe(participantId);
});

test("an agent with the user's number is not the user, and phones are known in any spelling", () => {
  expect(["user:5", "5|Кира", "agent:5", "channel:5"].map((id) => isIdentityOfUser(id, "5"))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(["sip_7900", "user:SIP_7900|Мама", "my_sip"].map(isSipIdentity)).toEqual([true, true, false]);
});
