import { createRoot } from "react-dom/client";
import { I18nProvider } from "@/shared/lib/i18n/useI18n";
import { KitPage } from "./KitPage";
import { showStates } from "./showStates";

showStates();

const root = document.getElementById("root");
if (root)
  createRoot(root).render(
    <I18nProvider>
      <KitPage />
    </I18nProvider>,
  );
