import { create } from "zustand";

interface ShareRequestState<Subject> {
  /** What is to be shared; null while nothing is. */
  subject: Subject | null;
  open(subject: Subject): void;
  close(): void;
}

/** How a button anywhere asks for the dialog that shares into chats. */
const createShareRequestStore = <Subject>() =>
  create<ShareRequestState<Subject>>()((set) => ({
    subject: null,
    open: (subject) => set({ subject }),
    close: () => set({ subject: null }),
  }));

/** An installed app, with the right to use it. */
export interface AppShareSubject {
  /** Of the installation. */
  appId: string;
  name: string;
  description: string | null;
  appGlobalId: string | null;
}
export const useShareInChatStore = createShareRequestStore<AppShareSubject>();

/** An app of the market: everybody installs his own. */
export interface MarketShareSubject {
  appGlobalId: string;
  name: string;
  description: string | null;
  author: string | null;
}
export const useMarketCardShareStore = createShareRequestStore<MarketShareSubject>();

/** A screen of an app. */
export interface ScreenLinkShareSubject {
  appName: string;
  link: string;
}
export const useAppScreenLinkShareStore = createShareRequestStore<ScreenLinkShareSubject>();
