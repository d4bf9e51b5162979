import type { Route } from "../server/route.ts";

export const routes: Route[] = [];
