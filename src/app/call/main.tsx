import "./ownTab";
import "@/app/start/styles.css";
import "@/shared/lib/theme/themeStore";
import "@/locales/ruCalls";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import FramedGuard from "@/app/root/FramedGuard";
import { isEmbeddedInFrame } from "@/app/start/isEmbeddedInFrame";
import { markBrokenImages } from "@/app/start/pageGuards";
import { installPreloadErrorReload } from "@/app/start/preloadErrorReload";
import { registerAll } from "@/app/start/registrations";
import { installDesktopLogForwarding } from "@/shared/lib/desktop/logForwarding";
import { initLanguage } from "@/shared/lib/i18n/language";
import { I18nProvider } from "@/shared/lib/i18n/useI18n";
import { CallApp } from "./CallApp";

markBrokenImages();
registerAll();
// In place of the log that the client has elsewhere.
installDesktopLogForwarding();
installPreloadErrorReload();
await initLanguage();

const root = document.getElementById("root");
if (root)
  createRoot(root).render(
    <StrictMode>
      <I18nProvider>{isEmbeddedInFrame() ? <FramedGuard /> : <CallApp />}</I18nProvider>
    </StrictMode>,
  );
