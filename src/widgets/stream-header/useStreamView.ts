import { useMatch, useNavigate } from "react-router";
import { type StreamPageView, useStreamBoardView } from "@/entities/streams/boardPreferences";
import { STREAM_CHAT_ROUTE, STREAM_SETTINGS_ROUTE, streamPath } from "@/shared/lib/routes/paths";

/** Which of a stream's pages is shown: null for its settings. */
export function useStreamView(teamId: string, streamId: string) {
  const { view, setView } = useStreamBoardView(teamId, streamId);
  const navigate = useNavigate();
  const isInSettings = useMatch(STREAM_SETTINGS_ROUTE) !== null;
  const hasOpenChat = useMatch(STREAM_CHAT_ROUTE) !== null;
  return {
    shownView: isInSettings ? null : view,
    showView(next: StreamPageView) {
      setView(next);
      // An open chat stays beside the list and the board, but it would cover the description.
      if (isInSettings || (hasOpenChat && next === "description")) void navigate(streamPath(streamId));
    },
  };
}
