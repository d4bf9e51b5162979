import { MutationCache, QueryCache, QueryClient, timeoutManager } from "@tanstack/react-query";
import { isAbortError } from "../async/abort";
import { translate } from "../i18n/translate";
import { isAuthExpiredError } from "../session/errors";
import { retryOnceUnlessFatal } from "../session/queryPolicies";
import { appToast } from "../toast";
import { trackDegradedConnection } from "./degradedConnection";
import { handleGlobalQueryError } from "./errorPolicy";
import { sharedTimers } from "./sharedTimers";
import { GC_TIME_BY_TIER, STALE_TIME_BY_TIER } from "./tiers";

timeoutManager.setTimeoutProvider(sharedTimers);

const clearCache = () => queryClient.clear();

/** Everything that the client knows from the service. One for each page. */
export const queryClient: QueryClient = new QueryClient({
  queryCache: new QueryCache({
    onError: (error) => handleGlobalQueryError(error, { suppressAccessLost: true, clearCache }),
  }),
  mutationCache: new MutationCache({
    onError(error, _variables, _result, mutation) {
      handleGlobalQueryError(error, { suppressAccessLost: false, clearCache });
      const tellsItself = mutation.options.onError !== undefined || mutation.meta?.hasOwnErrorUi === true;
      if (tellsItself || isAuthExpiredError(error) || isAbortError(error)) return;
      appToast.error(translate("Не удалось выполнить действие"));
    },
  }),
  defaultOptions: {
    queries: {
      staleTime: STALE_TIME_BY_TIER.NAVIGATION,
      gcTime: GC_TIME_BY_TIER.NAVIGATION,
      retry: retryOnceUnlessFatal,
      refetchOnMount: true,
      refetchOnWindowFocus: true,
      refetchOnReconnect: true,
    },
  },
});

trackDegradedConnection(queryClient.getQueryCache());
