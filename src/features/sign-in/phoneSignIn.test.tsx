/*
 * Renders the sign-in hook in a small component and checks which addresses it asks and what state
 * it ends in. A test fills the queue of answers, and the stubbed fetch takes them in order while
 * noting each address. The hook's latest result goes into a module variable at each render, so
 * tests call its actions and read its state there, inside act. The tests of the parser and of the
 * texts call those functions directly.
 */
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { clearTokens, readRefreshToken } from "@/shared/lib/session/refreshTokenStore";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { parseCodeRequest } from "./api";
import { CodeStep } from "./CodeStep";
import { codeSentText, codeSubtitle } from "./channelTexts";
import { usePhoneSignIn } from "./usePhoneSignIn";

let flow: ReturnType<typeof usePhoneSignIn>;
let host: HTMLElement;
let root: Root;
/**
 * Taken from the front, one for each fetch. With the queue empty, fetch answers 500 with an empty
 * object, so a test gets a failed request just by queueing nothing for it.
 */
let answers: [status: number, body: object][];
let asked: string[];

function Flow() {
  // Set again at every render, so it has to be read anew after each act. An action taken from an
  // earlier render would still see the state of that render.
  flow = usePhoneSignIn();
  const { request, setCode, verifyCode, resend, back } = flow;
  const actions = { onCodeChange: setCode, onComplete: verifyCode, onResend: resend, onBack: back };
  return request && <CodeStep {...flow} {...actions} request={request} />;
}

beforeEach(async () => {
  // The browser's database is shared with the tests that ran before.
  await clearTokens();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  answers = [];
  asked = [];
  vi.stubGlobal("fetch", async (url: string) => {
    asked.push(url);
    const [status, body] = answers.shift() ?? [500, {}];
    return new Response(JSON.stringify(body), { status, headers: { "Content-Type": "application/json" } });
  });
  // Must come before the render, because the hook picks its country once, for its initial state.
  localStorage.setItem("qlo.login.country.v1", "RU");
  // Promises and setTimeout stay real, so awaited answers still arrive, while the hook's
  // one-second timer moves only when a test advances it.
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"] });
  host = document.createElement("div");
  root = createRoot(host);
  act(() =>
    root.render(
      <MemoryRouter>
        <Flow />
      </MemoryRouter>,
    ),
  );
});

afterEach(() => {
  delete window.qloDesktop;
  // Unmounting comes before the real timers return, since the hook's cleanup has to clear its
  // interval with the same faked functions that started it.
  act(() => root.unmount());
  vi.useRealTimers();
});

/**
 * The expiry is in seconds, 300 after this module is loaded. A resend_after of 0 leaves no wait
 * before the next code.
 */
const codeSent = { data: { request_id: "r1", expires_at: Date.now() / 1000 + 300, resend_after: 0 } };

async function requestCodeFromElsewhere() {
  window.qloDesktop = { isDesktop: true };
  const elsewhere = { location: "UZB", auth_api: "a.example", general_api: "b.example" };
  // One call of requestCode uses up both answers: the refusal names the region, and the hook then
  // repeats the request there.
  answers = [
    [400, { error_code: "WRONG_LOCATION", data: elsewhere }],
    [200, codeSent],
  ];
  await act(() => flow.requestCode("+998901234567"));
}

test("a number of another region gets its code from there", async () => {
  await requestCodeFromElsewhere();
  expect(asked).toEqual(["/auth-api-ru/auth/sms/", "/auth-api-uz/auth/sms/"]);
  expect(flow).toMatchObject({ step: "code", error: null, submitting: false });
});

test("whose number no region takes reads a sentence, also where the service sends only its code", async () => {
  const code = "WRONG_LOCATION";
  // The message only repeats the error code, so the sentence expected below can't be the service's
  // own.
  answers = [[400, { error_code: code, message: code, data: { location: "KAZ" } }]];
  await act(() => flow.requestCode("+77001234567"));
  expect(flow.error?.message).toBe("Не удалось отправить код");
});

test("a new code that gets lost leaves the one that has come as it was", async () => {
  await requestCodeFromElsewhere();
  // No answer is queued here, so this request fails with 500. It starts again from the chosen
  // country's region, yet the check of the code must still go to the region that sent the first
  // one.
  await act(async () => flow.resend());
  await act(() => flow.verifyCode("123456"));
  expect(asked.slice(2)).toEqual(["/auth-api-ru/auth/sms/", "/auth-api-uz/auth/sms/verify"]);
});

test("whose code has expired hears of it, and then why there is no new one", async () => {
  answers = [
    [200, codeSent],
    [400, { error_code: "INVALID_CODE", message: "Wrong code", data: { attempts_left: 4 } }],
    [429, { error_code: "SMS_PHONE_HOURLY_LIMIT" }],
  ];
  await act(() => flow.requestCode("+79121234567"));
  await act(() => flow.verifyCode("123456"));
  // A function, so that each expectation reads the alert as it stands after the latest step.
  const problem = () => host.querySelector("[role=alert]")?.textContent;
  expect(problem()).toBe("Неверный код. Осталось попыток: 4");
  // 301 seconds pass the 300 that codeSent allows. The tick that notices it drops the error about
  // the wrong code, which makes room for the text about expiry.
  act(() => void vi.advanceTimersByTime(301_000));
  expect(problem()).toBe("Код истёк — запросите новый");
  await act(async () => flow.resend());
  expect(problem()).toMatch(/^Слишком много запросов кода/);
});

test("after a refusal one waits as long as the service says", async () => {
  answers = [[429, { error_code: "SMS_PHONE_HOURLY_LIMIT", data: { retry_after: 90 } }]];
  await act(() => flow.requestCode("+79121234567"));
  // The faked clock stands still, so the wait is exactly the 90 seconds of the answer.
  expect(flow).toMatchObject({ step: "phone", retryLeftSec: 90 });
  expect(flow.error?.message).toBe("Слишком много запросов кода на этот номер — попробуйте позже");
});

test("a session that could not be renewed later is not begun", async () => {
  answers = [
    [200, codeSent],
    [200, { data: { access: "a.b.c", access_expires_at: 1 } }],
  ];
  await act(() => flow.requestCode("+79121234567"));
  await act(() => flow.verifyCode("123456"));
  expect(flow.error?.message).toBe("Сервер не вернул refresh-токен");
  // The access token did come, but without a refresh token neither of the two may be kept.
  expect([readAccessToken(), await readRefreshToken()]).toEqual([null, null]);
});

test.each([
  ["full", () => vi.spyOn(Storage.prototype, "setItem")],
  ["forbidden", () => vi.spyOn(indexedDB, "open")],
])("where the browser's storage is %s one is told what to do, and not signed in by half", async (_, spy) => {
  answers = [
    [200, codeSent],
    [200, { data: { access: "a.b.c", access_expires_at: 1, refresh: "r" } }],
  ];
  await act(() => flow.requestCode("+79121234567"));
  // The storage breaks only after the code was requested, so the failure falls on saving the
  // session.
  const storage = spy().mockImplementation(() => {
    throw new DOMException("no");
  });
  await act(() => flow.verifyCode("123456"));
  // Restored before the tokens are read, as the reading below needs working storage itself.
  storage.mockRestore();
  expect(flow.error?.message).toMatch(/^Не удалось сохранить сессию. Разрешите/);
  expect([readAccessToken(), await readRefreshToken()]).toEqual([null, null]);
});

test("a code does not look expired to a clock that is a day ahead", () => {
  // The expiry is five minutes from now less a whole day, as a server sends it whose clock is a
  // day behind this one.
  const request = parseCodeRequest({ request_id: "r1", expires_at: Date.now() + 300_000 - 86_400_000 });
  expect(request?.expiresAt).toBeGreaterThan(Date.now() + 60_000);
});

test("an answer that comes after one has gone back changes nothing", async () => {
  answers = [[200, codeSent]];
  await act(async () => {
    const request = flow.requestCode("+79121234567");
    // Going back aborts the request before its answer is handled, so the answer must not open the
    // code step.
    flow.back();
    await request;
  });
  expect(flow).toMatchObject({ step: "phone", submitting: false, request: null });
});

test.each([
  [{ channel: "telegram" }, { channel: "telegram", resendAfter: 30, codeLength: 6, attemptsLeft: null }],
  [
    { channel: "pigeon", resend_after: 0 },
    { channel: "unknown", resendAfter: 0 },
  ],
  [
    { push_sent: true, code_length: 4 },
    { channel: "push", codeLength: 4 },
  ],
  [{ code_length: 1e9 }, { codeLength: 6 }],
  [{ expires_at: 4_000_000_000_000 }, { channel: "sms", expiresAt: 4_000_000_000_000 }],
  [{ expires_at: "soon" }, null],
  [{ request_id: "" }, null],
])("an answer with %j is read as %j", (fields, request) => {
  // The row's fields come last and replace those of a valid answer. The base expiry is in seconds,
  // while 4,000,000,000,000 in the table is expected back unchanged, as milliseconds. An absurd
  // code length of 1e9 falls back to 6, but an unreadable expiry or an empty id rejects the whole
  // answer.
  const read = parseCodeRequest({ request_id: "r1", expires_at: 1_760_000_000, ...fields });
  if (request) expect(read).toMatchObject(request);
  else expect(read).toBeNull();
});

test.each([codeSentText, codeSubtitle])(
  "a number begins with its plus also where texts run to the left",
  (tell) => {
    // Registered before the expectations, so the direction is reset even when one of them fails.
    onTestFinished(() => document.documentElement.removeAttribute("dir"));
    expect(tell("sms", "+79001234567")).toMatch(/ \+79001234567$/);
    document.documentElement.dir = "rtl";
    expect(tell("sms", "+79001234567")).toMatch(/\u200e\+79001234567$/);
  },
);
