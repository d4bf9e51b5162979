import { useParams } from "react-router";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { ChatRoom } from "./ChatRoom";

/** The chat that the address names. */
export default function ChatsPage() {
  const teamId = useActiveWorkspaceId();
  const chatId = normalizeWireId(useParams().chatId);
  const currentUserId = useViewerIn(teamId);
  return teamId && chatId && <ChatRoom teamId={teamId} chatId={chatId} currentUserId={currentUserId} />;
}
