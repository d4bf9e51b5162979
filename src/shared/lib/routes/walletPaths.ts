export const walletPath = () => "/billing";
export const subscriptionPath = () => "/billing/subscription";
export const paymentsPath = () => "/billing/payments";

/** Preselects a pack on the page where tokens are bought. */
export const PACKAGE_PARAM = "package";
/** Opens that page for an amount of one's own. */
export const CUSTOM_PARAM = "custom";
/** Shows what becomes of this payment. */
export const PAYMENT_PARAM = "payment";

export const purchasePath = ({ packageId, custom }: { packageId?: string; custom?: boolean } = {}) =>
  withQuery("/billing/purchase", {
    [PACKAGE_PARAM]: packageId,
    [CUSTOM_PARAM]: custom ? "1" : undefined,
  });

export const purchasePaymentPath = (paymentId: string) =>
  withQuery("/billing/purchase", { [PAYMENT_PARAM]: paymentId });

export const billingHistoryPath = ({ type, app }: { type?: string; app?: string } = {}) =>
  withQuery("/billing/history", { type, app });

function withQuery(path: string, values: Record<string, string | undefined>): string {
  const given = Object.entries(values).filter((entry): entry is [string, string] => Boolean(entry[1]));
  return given.length > 0 ? `${path}?${new URLSearchParams(given)}` : path;
}
