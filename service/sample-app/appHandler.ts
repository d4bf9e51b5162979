import type { IncomingMessage, ServerResponse } from "node:http";
import { isConnectedPage } from "../data/views/channels.ts";
import { issueAppToken, readAppViewer } from "../server/appTokens.ts";
import { readBody } from "../server/body.ts";
import { isFromForeignPage } from "../server/foreignPage.ts";
import { type Reply, replyToError, send } from "../server/reply.ts";
import { Refusal } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { splitUrl } from "../server/url.ts";
import { appFile } from "./files.ts";

/**
 * What answers at the address of an installed app: nothing but this one app, and only while it is awake. Channels and
 * agents have such addresses too.
 */
export function appHandler(service: Service) {
  return async (request: IncomingMessage, response: ServerResponse) => {
    try {
      send(request, response, await answer(service, request));
    } catch (error) {
      if (!request.destroyed || request.complete) send(request, response, replyToError(error));
    }
  };
}

async function answer({ world }: Service, request: IncomingMessage): Promise<Reply> {
  const { path } = splitUrl(request.url);
  const own = request.headers.host ?? "";
  const installation = [...world.apps.installations.values()].find(({ address }) => address === own);
  if (installation?.state.is !== "running" && !isConnectedPage(world, own))
    throw new Refusal(503, "APP_IS_NOT_RUNNING");
  if (path !== "/sample-app/session") return appFile(path);
  if (isFromForeignPage(request)) throw new Refusal(403, "FOREIGN_PAGE");
  const { body } = await readBody(request);
  const viewer = installation && readAppViewer(world, installation, String(body.token));
  if (!viewer) throw new Refusal(401, "UNAUTHORIZED");
  const session = issueAppToken(world, installation, viewer.id).token;
  const { id, name, role } = viewer;
  return { status: 200, headers: {}, json: { session, viewer: { id, name, role }, app: installation.name } };
}
