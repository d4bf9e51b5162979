// @vitest-environment jsdom
import { expect, test } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { buildInviteUrl, parseInviteKey, parseInviteKind } from "./records";
import { inviteAcceptErrorText, isRetryableInviteError } from "./texts";

const refusal = (status: number, body?: object) => new ApiError({ status, url: "/", body });
const OUTDATED = "Ссылка-приглашение недействительна или устарела. Попросите новую";
const ASK_INVITER = `${OUTDATED} у того, кто вас пригласил.`;
const LATER = "Не удалось принять приглашение. Попробуйте ещё раз позже.";

test.each<[string, unknown, string, boolean]>([
  [
    "a code that says why",
    refusal(400, { error_code: "invite_key_expired" }),
    "Срок действия ссылки-приглашения истёк. Попросите новую.",
    false,
  ],
  [
    "a code inside the error",
    refusal(404, { error: { code: "KEY_NOT_FOUND" }, message: "no" }),
    `${OUTDATED}.`,
    false,
  ],
  ["an unknown code", refusal(404, { error_code: "SOMETHING_NEW" }), ASK_INVITER, false],
  [
    "a sentence",
    refusal(400, { error_code: " ", message: "Приглашения закрыты." }),
    "Приглашения закрыты.",
    false,
  ],
  ["no permission", new AccessDeniedError(refusal(403)), ASK_INVITER, false],
  ["a broken service", refusal(502), LATER, true],
  ["a cut line", new TypeError("Failed to fetch"), LATER, true],
])("somebody who can't join after %s reads why", (_, error, text, canRetry) => {
  expect([inviteAcceptErrorText(error), isRetryableInviteError(error)]).toEqual([text, canRetry]);
});

test("a link says what it leads into, whatever stands in its key", () => {
  const { pathname, search } = new URL(buildInviteUrl("stream", "a/b ?", "5 6"));
  expect(pathname + search).toBe("/invite/team/a%2Fb%20%3F?id=5%206");
  expect(parseInviteKind(pathname.split("/")[2])).toBe("stream");
  expect(buildInviteUrl("chat", "k1")).toMatch(/\/invite\/chat\/k1$/);
  expect(parseInviteKind("streams")).toBeNull();
  expect([{ key: "" }, { key: "k", expired_at: 17e8 }].map(parseInviteKey)).toEqual([
    null,
    { key: "k", expiredAt: 17e8, createdUserId: null },
  ]);
});

test("a broken key never throws", () => {
  fuzzRecord({ key: "k", expired_date: 1, created_user_id: 5 }, parseInviteKey);
});
