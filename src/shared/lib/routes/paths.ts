/** The address of every page, in the workspace on the screen. */
type RouteIdValue = string;

export const STREAM_ANY_ROUTE = "/teams/:streamId/*";
export const STREAM_SETTINGS_ROUTE = "/teams/:streamId/settings";
export const STREAM_CHAT_ROUTE = "/teams/:streamId/chats/:threadId";
/** Invitations into a workspace; those into a stream or a chat say which of the two. */
export const TEAM_INVITE_ROUTE = "/teams/keys/:key/accept";
export const PLACE_INVITE_ROUTE = "/invite/:kind/:key/:id?";

function encodeRouteSegment(id: RouteIdValue): string {
  return encodeURIComponent(String(id));
}

export const homePath = () => "/";
export const searchPath = () => "/search";
export const settingsPath = () => "/settings";

export const streamPath = (streamId: RouteIdValue) => `/teams/${encodeRouteSegment(streamId)}`;
export const newStreamPath = () => "/teams/new";
export const streamSettingsPath = (streamId: RouteIdValue) => `${streamPath(streamId)}/settings`;
export const streamChatPath = (streamId: RouteIdValue, threadId: RouteIdValue) =>
  `${streamPath(streamId)}/chats/${encodeRouteSegment(threadId)}`;
export const legacyStreamThreadPath = (streamId: RouteIdValue, threadId: RouteIdValue) =>
  `/streams/${encodeRouteSegment(streamId)}/threads/${encodeRouteSegment(threadId)}`;

/** For links that are handed on where people have several workspaces. */
export const workspaceThreadPath = (teamId: RouteIdValue, streamId: RouteIdValue, threadId: RouteIdValue) =>
  `/team/${[teamId, streamId, threadId].map(encodeRouteSegment).join("/")}`;

export const teamInvitePath = (key: string) => `/teams/keys/${encodeRouteSegment(key)}/accept`;

export const chatPath = (chatId: RouteIdValue) => `/chats/${encodeRouteSegment(chatId)}`;

/** All that is installed, on phones. */
export const appsPath = () => "/apps";
export const installedAppPath = (appId: RouteIdValue) => `/installed-apps/${encodeRouteSegment(appId)}`;
/** An installation that somebody shared by a link. */
export const sharedAppPath = (shareKey: string) => `/apps/share/${encodeRouteSegment(shareKey)}`;
export const marketPath = () => "/market";
export const marketAppPath = (appId: RouteIdValue) => `/market/${encodeRouteSegment(appId)}`;
export const marketTransfersPath = () => "/market/transfers";
export const marketTransferPath = (offerId: RouteIdValue) =>
  `/market/transfers/${encodeRouteSegment(offerId)}`;

export const bridgePath = (bridgeId: RouteIdValue) => `/bridges/${encodeBridgeSegment(bridgeId)}`;
export const bridgeDialogPath = (bridgeId: RouteIdValue, dialogId: RouteIdValue) =>
  `${bridgePath(bridgeId)}/${encodeBridgeSegment(dialogId)}`;

export const mePath = () => "/me";
export const meProfilePath = () => "/me/profile";
export const meChatPath = (chatId: RouteIdValue) => `/me/chats/${encodeRouteSegment(chatId)}`;
export const profilePath = () => "/profile";

/** Ids of bridges come from other networks and are encoded twice: `readBridgeRouteParam` undoes the second time. */
function encodeBridgeSegment(id: RouteIdValue): string {
  return encodeURIComponent(encodeRouteSegment(id));
}

/** The id in an address parameter of the bridge page, which the router has decoded once. */
export function readBridgeRouteParam(param: string): string {
  return decodeRouteSegment(param);
}

/** An address typed by hand may hold a "%" that encodes nothing: such a segment is taken as it stands. */
export function decodeRouteSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
