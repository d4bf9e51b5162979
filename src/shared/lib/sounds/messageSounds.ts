import { loadAfterStart } from "../react/afterStart";

/** Nobody hears a page before the first click in it. */
export const messageSounds = loadAfterStart(() => import("./notificationSound"));
