/*
 * Settles which currency a screen shows prices in. A code picked on this screen comes first, then
 * the one the service reports as selected, then the first payable one. A change shows at once
 * through local state, while the mutation writes it to the profile and then has the currencies
 * read again.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { updateUserLocaleSettings } from "@/entities/users/api";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";
import { payableCurrencies } from "./acquirings";
import { billingCache } from "./cache";
import { useBillingCurrenciesQuery } from "./queries";
import { billingErrorText } from "./texts";

/** The currency that this screen shows prices in. A change of it is kept in the viewer's profile. */
export function useCurrencyChoice() {
  const client = useQueryClient();
  const { data, error, isLoading, refetch } = useBillingCurrenciesQuery();
  const [picked, setPicked] = useState<string | null>(null);
  const { mutate: save } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: (currency: string) => updateUserLocaleSettings({ currency }),
    // The returned promise keeps the mutation pending until the currencies have been read again.
    onSuccess: () => client.invalidateQueries({ queryKey: billingCache.keys.currencies }),
    onError(error, currency) {
      telemetry.addBreadcrumb({
        category: "billing",
        level: "warning",
        message: "useCurrencyChoice: валюта профиля не сохранена",
        data: { currency },
      });
      appToast.error(billingErrorText(error));
    },
  });

  const items = payableCurrencies(data?.items ?? []);
  const codes = items.map((item) => item.currency);
  // Looked up among the payable codes, so a profile currency that can't be paid in falls through
  // to the next choice.
  const selected = codes.find((code) => code === data?.selected);
  // With codes RUB and UZS, no pick and a selected code outside them, this gives RUB; with no
  // items and no pick it is null.
  const currency = picked ?? selected ?? codes[0] ?? null;
  return {
    items,
    codes,
    currency,
    isLoading,
    error,
    retry: () => void refetch(),
    change(code: string) {
      if (code === currency) return;
      setPicked(code);
      save(code);
    },
  };
}
