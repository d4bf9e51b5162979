import { matchPath } from "react-router";
import { readBridgeRouteParam, STREAM_ANY_ROUTE, STREAM_CHAT_ROUTE } from "./paths";

export interface WorkspaceRouteParams {
  chatId?: string;
  streamId?: string;
  threadId?: string;
  bridgeId?: string;
  topicId?: string;
}

const ROUTES = [
  "/chats/:chatId",
  STREAM_CHAT_ROUTE,
  STREAM_ANY_ROUTE,
  "/bridges/:bridgeId",
  "/bridges/:bridgeId/:topicId",
];

/** The decoded ids of what the workspace shows, for those who stand outside the page's own route. */
export function workspaceRouteParams(pathname: string): WorkspaceRouteParams {
  for (const route of ROUTES) {
    const params = matchPath(route, pathname)?.params;
    if (!params) continue;
    const { chatId, streamId, threadId, bridgeId, topicId } = params;
    return {
      chatId,
      streamId,
      threadId,
      bridgeId: bridgeId && readBridgeRouteParam(bridgeId),
      topicId: topicId && readBridgeRouteParam(topicId),
    };
  }
  return {};
}
