import type { Route } from "../server/route.ts";

/** What happens to calls, apps, payments, bridges and the scripted people when a test says so. */
export const situations: Route[] = [];
