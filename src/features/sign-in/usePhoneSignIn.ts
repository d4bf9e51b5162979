/*
 * Keeps the state of signing in by phone and leads it from the number to the code and, for a new
 * user, to the name. requestCode finds the region that serves the number and remembers it;
 * verifyCode checks the code in that same region, saves the session and leaves the page. What must
 * stay current across renders and awaits (region, deadlines, the running request) lives in refs,
 * and the rest in one state object. A timer turns the deadlines into seconds left, and going back
 * cancels the request and clears both.
 */
import { useEffect, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { inSomeWorkspace } from "@/entities/teams/workspaceEntry";
import { updateCurrentUser } from "@/entities/users/api";
import { getAuthApiBaseFor } from "@/shared/config/apiBase";
import { contourForJurisdiction, getCurrentContour, pageHost } from "@/shared/config/contours";
import { type Jurisdiction, writeJurisdictionChoice } from "@/shared/config/jurisdictionStorage";
import {
  alternateFamilyHost,
  availableJurisdictions,
  defaultJurisdictionFor,
  goToFamilyHost,
  jurisdictionFromCountryCode,
} from "@/shared/config/regionChoice";
import { translate } from "@/shared/lib/i18n/translate";
import { performJurisdictionSwitch } from "@/shared/lib/session/regionSwitch";
import { appToast } from "@/shared/lib/toast";
import { type CodeRequest, requestSmsCode, type SignInError, verifySmsCode } from "./api";
import { codeSentText } from "./channelTexts";
import { initialCountry, rememberCountry, type SignInCountry } from "./countries";
import { nextPathAfterSignIn } from "./nextPath";
import { persistSignInSession } from "./persistSession";
import { normalizeSignInPhone } from "./phoneNumber";

interface FlowState {
  step: "phone" | "code" | "name";
  country: SignInCountry;
  /** The full number that a code was last sent to. */
  phone: string;
  /**
   * Kept when a later request fails, so the code that has already come can still be entered.
   */
  request: CodeRequest | null;
  code: string;
  submitting: boolean;
  error: SignInError | null;
  resendLeftSec: number;
  retryLeftSec: number;
  expired: boolean;
  /** Counts failed codes. */
  attemptNonce: number;
}

const CODE_SENT_TOAST = "sign-in-code-sent";

/**
 * Rounds up, so 0 means that the deadline has passed: 89,001 ms left give 90 and 1 ms gives 1. A
 * deadline of 0 stands for no wait.
 */
const secondsUntil = (deadline: number): number => Math.max(0, Math.ceil((deadline - Date.now()) / 1000));

/** From the phone number to a signed-in user. */
export function usePhoneSignIn() {
  const navigate = useNavigate();
  const [state, setState] = useState<FlowState>(() => ({
    step: "phone",
    country: initialCountry(),
    phone: "",
    request: null,
    code: "",
    submitting: false,
    error: null,
    resendLeftSec: 0,
    retryLeftSec: 0,
    expired: false,
    attemptNonce: 0,
  }));
  // Merges into the newest state, not the one of the render that called it, so that steps after an
  // await don't undo changes made meanwhile.
  const patch = (change: Partial<FlowState>) => setState((current) => ({ ...current, ...change }));

  /** The region that the current code belongs to. */
  const region = useRef<Jurisdiction | null>(null);
  // Points in time in milliseconds. The seconds left are computed from them at each tick, so late
  // or skipped ticks don't stretch the wait.
  const deadlines = useRef({ resend: 0, retry: 0 });
  // Read once at the start, so that verifyCode compares with the contour the flow began in,
  // whatever choice has been written since.
  const [startContourId] = useState(() => getCurrentContour().id);
  const inFlight = useRef<AbortController | null>(null);

  useEffect(() => {
    const timer = setInterval(() => {
      setState((current) => {
        const resendLeftSec = secondsUntil(deadlines.current.resend);
        const retryLeftSec = secondsUntil(deadlines.current.retry);
        const expired = current.request ? Date.now() >= current.request.expiresAt : current.expired;
        const isSame =
          resendLeftSec === current.resendLeftSec &&
          retryLeftSec === current.retryLeftSec &&
          expired === current.expired;
        // Returning the same object lets React skip the update; a new one would render the form
        // every second.
        if (isSame) return current;
        // What was wrong with a code doesn't matter once it has expired.
        const error = expired && !current.expired ? null : current.error;
        return { ...current, resendLeftSec, retryLeftSec, expired, error };
      });
    }, 1000);
    return () => {
      clearInterval(timer);
      // An answer that arrives after unmounting must not go on to change state or move the page.
      inFlight.current?.abort();
    };
  }, []);

  /** At most one request is on its way; an answer to an earlier one changes nothing. */
  const begin = (): AbortSignal => {
    inFlight.current?.abort();
    inFlight.current = new AbortController();
    patch({ submitting: true, error: null });
    // Callers check this signal after awaiting the server and stop when it is aborted, be it by a
    // newer request, by going back or by unmounting.
    return inFlight.current.signal;
  };

  const fail = (error: SignInError, change?: Partial<FlowState>) => {
    // An error without a wait of its own leaves an earlier deadline in force.
    if (error.retryAfter) deadlines.current.retry = Date.now() + error.retryAfter * 1000;
    patch({ ...change, submitting: false, error, retryLeftSec: secondsUntil(deadlines.current.retry) });
  };

  const requestCode = async (phone: string, { forceSms = false } = {}) => {
    const host = pageHost();
    const served = availableJurisdictions(host);
    const signal = begin();
    // The country's region is only the first guess; a host that doesn't serve it falls back to its
    // default.
    let { jurisdiction } = state.country;
    if (!served.has(jurisdiction)) jurisdiction = defaultJurisdictionFor(host);
    // Reads the region when called, so the second call goes to the region set in between.
    const ask = () => {
      const authBase = getAuthApiBaseFor(jurisdiction);
      return requestSmsCode(normalizeSignInPhone(phone), { authBase, forceSms, signal });
    };

    let result = await ask();
    if (signal.aborted) return;
    // Set only when the refusal names a place with a known region. A served region is asked once
    // more; a second refusal is shown as an error.
    const home =
      !result.ok && result.error.wrongLocation && jurisdictionFromCountryCode(result.error.wrongLocation);
    if (home && served.has(home)) {
      jurisdiction = home;
      result = await ask();
      if (signal.aborted) return;
    } else if (home) {
      // A region that this host doesn't serve may have another host, which is opened with the same
      // path and query. Without one the refusal is shown.
      const otherHost = alternateFamilyHost(host, home, getCurrentContour().isProduction);
      if (otherHost) return goToFamilyHost(otherHost, location.pathname + location.search);
    }
    if (!result.ok) return fail(result.error);

    const request = result.data;
    // Written only after success: when a resend fails, the earlier code must still be checked
    // where it came from.
    region.current = jurisdiction;
    deadlines.current.resend = Date.now() + request.resendAfter * 1000;
    patch({
      step: "code",
      submitting: false,
      phone: phone.trim(),
      request,
      code: "",
      expired: false,
      resendLeftSec: request.resendAfter,
    });
    appToast.settle(CODE_SENT_TOAST, "success", codeSentText(request.channel, phone.trim()));
  };

  // Replaces the history entry, so that the browser's Back doesn't lead to the sign-in page again.
  const leave = () => navigate(nextPathAfterSignIn(location), { replace: true, state: inSomeWorkspace });

  const verifyCode = async (code: string) => {
    const jurisdiction = region.current;
    if (!state.request || !jurisdiction || state.submitting) return;
    const signal = begin();
    const authBase = getAuthApiBaseFor(jurisdiction);
    const result = await verifySmsCode(state.request.requestId, code, { authBase, signal });
    if (signal.aborted) return;
    if (!result.ok) {
      // Empties the field and counts the failure, so that two equal errors in a row still differ
      // in state.
      return fail(result.error, { code: "", attemptNonce: state.attemptNonce + 1 });
    }
    // The toast would lie on the header of the first page.
    appToast.dismiss(CODE_SENT_TOAST);
    // The session is saved before the region is written or the page left. If saving fails, the
    // user stays on this step with an error.
    const problem = await persistSignInSession(result.data);
    if (problem) return fail({ message: problem, errorCode: "SESSION_PERSIST_FAILED" });

    writeJurisdictionChoice(jurisdiction);
    // A region of another contour needs a full switch instead of a route change. It comes before
    // the name step, so a new user isn't asked for a name here.
    if (contourForJurisdiction(jurisdiction).id !== startContourId) {
      return performJurisdictionSwitch(nextPathAfterSignIn(location));
    }
    if (result.data.isNewUser) patch({ step: "name", submitting: false });
    else leave();
  };

  const submitName = async (name: string) => {
    if (state.submitting) return;
    patch({ submitting: true });
    try {
      await updateCurrentUser({ name: name.trim() });
    } catch {
      // The session is saved by now, so a failed name is only reported and the user goes on.
      appToast.error(translate("Не удалось сохранить имя — задайте его в профиле"));
    }
    patch({ submitting: false });
    leave();
  };

  const back = () => {
    inFlight.current?.abort();
    region.current = null;
    // Without this reset the next tick would bring back the old waits that are cleared below.
    deadlines.current = { resend: 0, retry: 0 };
    patch({
      step: "phone",
      request: null,
      code: "",
      error: null,
      expired: false,
      submitting: false,
      resendLeftSec: 0,
      retryLeftSec: 0,
    });
  };

  return {
    ...state,
    requestCode,
    verifyCode,
    submitName,
    back,
    resend: () => {
      // The phone is empty until a first code was sent, and then there is nothing to repeat.
      if (state.phone) void requestCode(state.phone, { forceSms: true });
    },
    setCode: (code: string) => patch({ code }),
    setCountry: (country: SignInCountry) => {
      rememberCountry(country);
      patch({ country, error: null });
    },
  };
}
