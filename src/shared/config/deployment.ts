/**
 * Every host name that the client and the desktop host know stands here and nowhere else. Each can be set for a
 * build by the variable named beside it; the defaults lie on a reserved domain that never resolves.
 * Hosts are plain names ("chat.example"), origins carry their scheme ("https://api.chat.example").
 */

// Vite puts the variables into the page at build time; the desktop host and scripts have those of their process.
const variables: Record<string, string | undefined> = import.meta.env ?? process.env;

const setting = (name: string, fallback: string): string => variables[name]?.trim() || fallback;

/** The domain of all web hosts below; workspaces with servers of their own live on it too. */
export const PRODUCT_DOMAIN = setting("VITE_PRODUCT_DOMAIN", "quillo.example");

/** Where the web client is served. `main` serves all regions, `test` the test stand. */
export const WEB_HOSTS = {
  main: setting("VITE_WEB_HOST", PRODUCT_DOMAIN),
  ru: setting("VITE_WEB_HOST_RU", `ru.${PRODUCT_DOMAIN}`),
  uz: setting("VITE_WEB_HOST_UZ", `uz.${PRODUCT_DOMAIN}`),
  other: setting("VITE_WEB_HOST_OTHER", `world.${PRODUCT_DOMAIN}`),
  test: setting("VITE_WEB_HOST_TEST", `test.${PRODUCT_DOMAIN}`),
};

export const AUTH_ORIGINS = {
  ru: setting("VITE_AUTH_ORIGIN_RU", `https://auth.ru.${PRODUCT_DOMAIN}`),
  uz: setting("VITE_AUTH_ORIGIN_UZ", `https://auth.uz.${PRODUCT_DOMAIN}`),
  other: setting("VITE_AUTH_ORIGIN_OTHER", `https://auth.world.${PRODUCT_DOMAIN}`),
};

/** REST and realtime sockets. */
export const API_ORIGINS = {
  ru: setting("VITE_API_ORIGIN_RU", `https://api.ru.${PRODUCT_DOMAIN}`),
  uz: setting("VITE_API_ORIGIN_UZ", `https://api.uz.${PRODUCT_DOMAIN}`),
  other: setting("VITE_API_ORIGIN_OTHER", `https://api.world.${PRODUCT_DOMAIN}`),
  ruTest: setting("VITE_API_ORIGIN_RU_TEST", `https://api.ru.test.${PRODUCT_DOMAIN}`),
  uzTest: setting("VITE_API_ORIGIN_UZ_TEST", `https://api.uz.test.${PRODUCT_DOMAIN}`),
};

/** The service that builds and runs apps. Regions for testing use the test one. */
export const ORCHESTRATOR_ORIGINS = {
  production: setting("VITE_ORCHESTRATOR_ORIGIN", `https://apps.${PRODUCT_DOMAIN}`),
  test: setting("VITE_ORCHESTRATOR_ORIGIN_TEST", `https://apps.test.${PRODUCT_DOMAIN}`),
};

/** Where the regions and the test stand keep files. The desktop host fetches from these hosts and their subdomains. */
export const STORAGE_HOSTS = [
  setting("VITE_STORAGE_HOST_RU", `storage.ru.${PRODUCT_DOMAIN}`),
  setting("VITE_STORAGE_HOST_UZ", `storage.uz.${PRODUCT_DOMAIN}`),
  setting("VITE_STORAGE_HOST_TEST", `storage.test.${PRODUCT_DOMAIN}`),
];

export const GIF_API_ORIGIN = setting("VITE_GIF_API_ORIGIN", "https://api.gifs.example");
/** Links to these hosts and their subdomains are shown as GIFs. */
export const GIF_HOSTS = [
  setting("VITE_GIF_HOST", "gifs.example"),
  setting("VITE_GIF_HOST_SECOND", "animations.example"),
];

/** A public map. Its page takes a marker as "mlat" and "mlon", and the view as "#map=zoom/latitude/longitude". */
export const MAP_ORIGIN = setting("VITE_MAP_ORIGIN", "https://map.example");

/** Where the native applications are offered. */
export const APP_LINKS = {
  appStore: setting("VITE_APP_STORE_URL", "https://ios.store.example/quillo"),
  googlePlay: setting("VITE_GOOGLE_PLAY_URL", "https://android.store.example/quillo"),
  downloadOrigin: setting("VITE_DOWNLOAD_ORIGIN", `https://download.${PRODUCT_DOMAIN}`),
};
