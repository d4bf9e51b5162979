/*
 * Checks which sentence a refused bot gives, by the names that can be found for it, and that the
 * refusal is recognised through wrapping errors.
 */
import { expect, test } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { digitalUserAddErrorText } from "./digitalUserAddErrorText";

/**
 * "c" has a blank name and "unknown" has no entry; neither may appear in a text.
 */
const NAMES: Partial<Record<string, string>> = { a: "Повар", b: "Курьер", c: " " };

const refusal = (errorCode: string, ids?: unknown) =>
  new ApiError({ status: 403, url: "/chats", errorCode, body: { data: { digital_user_ids: ids } } });

// The third row refuses three bots but knows one name, so the singular is used: names are counted,
// not ids.
test.each([
  [["a"], "Владелец запретил добавлять бота «Повар» в чаты."],
  [["a", "b"], "Владельцы запретили добавлять ботов «Повар», «Курьер» в чаты."],
  [["b", "c", "unknown"], "Владелец запретил добавлять бота «Курьер» в чаты."],
  [["unknown"], "Владелец запретил добавлять этого бота в чаты."],
  [undefined, "Владелец запретил добавлять этого бота в чаты."],
])("of the refused bots %j those with a name are named", (ids, text) => {
  const error = refusal("DIGITAL_USERS_ADDING_DISABLED", ids);
  expect(digitalUserAddErrorText(error, (id) => NAMES[id])).toBe(text);
});

test("a refusal is found inside other errors, and another failure is none", () => {
  // The ids lie two errors deep here, below the wrapper and the denial.
  const denied = new AccessDeniedError(refusal("DIGITAL_USER_ACCESS_DENIED", ["a"]));
  const wrapped = new Error("?", { cause: denied });
  expect(digitalUserAddErrorText(wrapped, (id) => NAMES[id])).toMatch(/^Бот «Повар» вам недоступен/);
  expect(digitalUserAddErrorText(refusal("ACCESS_DENIED"), () => "")).toBeNull();
});
