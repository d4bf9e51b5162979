import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

/** Why something was not done to an agent; `failure` when nobody knows. */
export const agentErrorText = (error: unknown, failure: string) => failureText(error, translate(failure));
