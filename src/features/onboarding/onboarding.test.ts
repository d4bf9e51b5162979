// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { OnboardingStep } from "@/entities/onboarding/steps";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { holdTime, passTime } from "@/shared/lib/session/testTabs";
import { markDisplayNameSaved, wasDisplayNameSavedRecently } from "./displayName";
import { onboardingResumeAction, teamNeedsOnboarding } from "./hints";

const PEER = { type: "USER", id: "5" };

test.each([
  [true, "without anything", {}],
  [true, "with direct chats", { chats: [{ id: 1, type: "GROUP_CHAT", peer: PEER }] }],
  [false, "with a group", { chats: [{ id: 1, type: "GROUP_CHAT" }] }],
  [false, "with a stream", { streams: [{ id: 1, title: "Поток" }] }],
  [false, "that came in part", { partial: true }],
])("the tour starts (%s) in a workspace %s", (isNeeded, _, data) => {
  expect(teamNeedsOnboarding(parseTeamOverview({ data }))).toBe(isNeeded);
});

test.each<[OnboardingStep, string, string]>([
  ["chat_create", "/", "/"],
  ["chat_invite", "/chats/1", "/"],
  ["thread_create", "/teams/2", "/"],
  ["thread_name", "/teams/2/chats/3", "/"],
])("%s goes on at %s, or at %s when nothing is known of it", (step, path, unknown) => {
  const made = { chatId: "1", streamId: "2", threadId: "3" };
  const actions = [made, {}].map((ids) => onboardingResumeAction({ status: "active", step, ...ids }));
  expect(actions).toEqual([path, unknown].map((to) => ({ kind: "navigate", path: to })));
});

test("who has just given a name isn't asked for it again", async () => {
  holdTime();
  markDisplayNameSaved("5");
  await passTime(119_000);
  expect([wasDisplayNameSavedRecently("5"), wasDisplayNameSavedRecently("6")]).toEqual([true, false]);
  await passTime(2000);
  expect(wasDisplayNameSavedRecently("5")).toBe(false);
});
