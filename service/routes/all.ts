import type { Route } from "../server/route.ts";
import { chatRoutes } from "./chats.ts";
import { documentRoutes } from "./documents.ts";
import { folderRoutes } from "./folders.ts";
import { inviteKeyRoutes } from "./inviteKeys.ts";
import { messageRoutes } from "./messages.ts";
import { overviewRoutes } from "./overview.ts";
import { peopleRoutes } from "./people.ts";
import { placeStateRoutes } from "./places.ts";
import { streamRoutes } from "./streams.ts";
import { streamThreadRoutes } from "./streamThreads.ts";
import { threadBasicRoutes } from "./threads.ts";

export const routes: Route[] = [
  ...overviewRoutes,
  ...peopleRoutes,
  ...threadBasicRoutes,
  ...messageRoutes,
  ...placeStateRoutes,
  ...folderRoutes,
  ...streamRoutes,
  ...streamThreadRoutes,
  ...chatRoutes,
  ...inviteKeyRoutes,
  ...documentRoutes,
];
