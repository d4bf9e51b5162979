import { createPurchase, getPaymentDocumentLink, getPaymentLink } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { useWalletMutation } from "@/entities/billing/queries";

export const usePurchaseMutation = () =>
  useWalletMutation(createPurchase, (client) => {
    void billingCache.dropPaymentsWatch(client);
    billingCache.refetchPaymentsSoon(client);
  });

const refreshNothing = () => {};

export const usePaymentLinkMutation = () => useWalletMutation(getPaymentLink, refreshNothing);

export const useDocumentLinkMutation = () => useWalletMutation(getPaymentDocumentLink, refreshNothing);
