import { Navigate, useParams, useSearchParams } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { homePath } from "@/shared/lib/routes/paths";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { ChannelCatalog } from "./ChannelCatalog";
import { ChannelChats } from "./ChannelChats";
import { ChannelSettingsPage } from "./ChannelSettingsPage";

/** The workspace's channels to people outside: their chats, what can be set of them, and new ones. */
export default function ChannelsPage() {
  const teamId = useActiveWorkspaceId();
  const params = useParams();
  const kindId = useSearchParams()[0].get("type");
  const channelId = normalizeWireId(params.channelId);
  const chatId = params.chatId?.trim() || null;
  if (!offers("channels")) return <Navigate to={homePath()} replace />;
  if (!teamId) return null;
  if (channelId === "new" && !kindId) return <ChannelCatalog teamId={teamId} />;
  if (channelId && (channelId === "new" || chatId === "settings")) {
    const known = channelId === "new" ? null : channelId;
    return (
      <ChannelSettingsPage key={`${channelId} ${kindId}`} teamId={teamId} kindId={kindId} channelId={known} />
    );
  }
  return <ChannelChats teamId={teamId} channelId={channelId} chatId={chatId} />;
}
