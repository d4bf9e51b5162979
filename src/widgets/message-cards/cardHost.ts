import { createContext, useContext } from "react";
import type { AppScreen } from "@/shared/lib/routes/appScreens";

/** "app-missing": nobody is left in the chat who would take an answer. */
export type CardAnswerResult = "accepted" | "failed" | "app-missing";

/** What the cards of a conversation may ask of it. What is missing isn't offered. */
export interface CardHost {
  /** `marker`: the service takes answers with the same one for one answer. */
  sendAction?: (text: string, messageId: string, marker: string) => Promise<CardAnswerResult>;
  /** By the id of the app's bot. */
  resolveAppName?: (botId: string) => string | undefined;
  resolveAppInstallation?: (botId: string) => string | undefined;
  openAppScreen?: (installationId: string, screen: AppScreen) => void;
}

const HostContext = createContext<CardHost>({});

export const CardHostProvider = HostContext.Provider;

export const useCardHost = (): CardHost => useContext(HostContext);
