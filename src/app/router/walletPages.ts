import PaymentReturnPage from "@/pages/payment-return/PaymentReturnPage";
import PurchasePage from "@/pages/purchase/PurchasePage";
import SubscriptionPage from "@/pages/subscription/SubscriptionPage";
import WalletPage from "@/pages/wallet/WalletPage";
import WalletHistoryPage from "@/pages/wallet-history/WalletHistoryPage";

/** The wallet's pages come together: who has opened one goes on to the next, also when the network has gone. */
export const WALLET_PAGES = {
  wallet: WalletPage,
  purchase: PurchasePage,
  return: PaymentReturnPage,
  subscription: SubscriptionPage,
  history: WalletHistoryPage,
};
