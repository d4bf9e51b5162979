/**
 * What is chosen when the client is built. Every field is text from the build variable beside it;
 * one that is not set, or set to nothing, is absent.
 */
export const BUILD = {
  /** The id of a contour. Used by pages outside the product's hosts: local ones and the desktop application. */
  contour: set(import.meta.env.VITE_CONTOUR ?? "ru-prod"),
  /** "fixed": local pages use the test contour when no other is set. */
  devClientMode: set(import.meta.env.VITE_DEV_CLIENT_MODE),
  enablePushNotifications: set(import.meta.env.VITE_ENABLE_PUSH_NOTIFICATIONS),
  pushApiKey: set(import.meta.env.VITE_PUSH_API_KEY),
  pushVapidKey: set(import.meta.env.VITE_PUSH_VAPID_KEY),
  pushAuthDomain: set(import.meta.env.VITE_PUSH_AUTH_DOMAIN),
  pushProjectId: set(import.meta.env.VITE_PUSH_PROJECT_ID),
  pushStorageBucket: set(import.meta.env.VITE_PUSH_STORAGE_BUCKET),
  pushSenderId: set(import.meta.env.VITE_PUSH_SENDER_ID),
  pushAppId: set(import.meta.env.VITE_PUSH_APP_ID),
  gifApiKey: set(import.meta.env.VITE_GIF_API_KEY),
};

const FEATURES = {
  "docs-v2-export": import.meta.env.VITE_DOCS_V2_EXPORT !== "false",
  "docs-v2-history": import.meta.env.VITE_DOCS_V2_HISTORY !== "false",
  "call-window": import.meta.env.VITE_CALL_WINDOW !== "false",
  "documents-ui": import.meta.env.VITE_DOCUMENTS_UI === "true",
  "gif-picker": import.meta.env.VITE_GIF_PICKER === "true",
  "sticker-pack-links": import.meta.env.VITE_STICKER_PACK_LINKS === "true",
};

export type FeatureFlag = keyof typeof FEATURES;

export function isFeatureEnabled(flag: FeatureFlag): boolean {
  return FEATURES[flag];
}

function set(value: string | undefined): string | undefined {
  return value || undefined;
}
