import type { Route } from "../server/route.ts";
import { folderRoutes } from "./folders.ts";
import { messageRoutes } from "./messages.ts";
import { overviewRoutes } from "./overview.ts";
import { peopleRoutes } from "./people.ts";
import { placeStateRoutes } from "./places.ts";
import { threadBasicRoutes } from "./threads.ts";

export const routes: Route[] = [
  ...overviewRoutes,
  ...peopleRoutes,
  ...threadBasicRoutes,
  ...messageRoutes,
  ...placeStateRoutes,
  ...folderRoutes,
];
