/** The addresses of the workspace's channels. Not among the others, which every start loads. */
export const channelsPath = () => "/channels";
export const newChannelPath = (kindId?: string) =>
  kindId ? `/channels/new?type=${encodeURIComponent(kindId)}` : "/channels/new";
export const channelPath = (channelId: string) => `/channels/${encodeURIComponent(channelId)}`;
export const channelThreadPath = (channelId: string, threadId: string) =>
  `${channelPath(channelId)}/${encodeURIComponent(threadId)}`;
export const channelSettingsPath = (channelId: string) => `${channelPath(channelId)}/settings`;
