import { createBus } from "../async/bus";

const accessTokens = createBus<string>("[access-token-bus] handler threw");
const teamTokens = createBus<readonly string[]>("[tokenBridge] Token refresh listener error:");

/** Hears each new access token of this tab; `tokenSync` tells what other tabs do. */
export const subscribeAccessToken = accessTokens.subscribe;
export const publishAccessToken = accessTokens.publish;

/** Hears the ids of the workspaces that got new tokens: of all that the user is in. */
export const subscribeTeamTokensRefreshed = teamTokens.subscribe;
export const notifyTeamTokensRefreshed = teamTokens.publish;
