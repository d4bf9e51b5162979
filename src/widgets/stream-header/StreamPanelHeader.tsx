import type { ReactNode } from "react";
import { useStreamTitle } from "@/entities/streams/useStreamTitle";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { CreateThreadButton } from "./CreateThreadButton";
import { StreamMenu } from "./StreamMenu";
import { StreamNotificationsButton } from "./StreamNotificationsButton";
import { StreamSettingsButton } from "./StreamSettingsButton";
import { StreamViewSwitch } from "./StreamViewSwitch";
import { StreamWindowControls } from "./StreamWindowControls";
import { useToolbarDensity } from "./useToolbarDensity";

interface StreamPanelHeaderProps {
  teamId: string;
  streamId: string;
  onClose: () => void;
  /** What the shown view has to set, as the order of the chats and their filters. */
  children?: ReactNode;
}

/** Heads the pages of a stream on wide screens. What has no room folds, the names of the views first. */
export function StreamPanelHeader({ teamId, streamId, onClose, children }: StreamPanelHeaderProps) {
  const stream = { teamId, streamId };
  const title = useStreamTitle(teamId, streamId);
  const { density, container, left, right } = useToolbarDensity();
  const isFolded = density === "overflow" || density === "minimal";
  const hasTitle = density !== "minimal";
  return (
    <header
      ref={container}
      className={`${NOTICE_ROOM_CLASS} h-header shrink-0 items-center pe-3 ${isFolded ? "flex gap-1" : "grid grid-cols-[1fr_auto_1fr] gap-2"}`}
    >
      <div ref={left} className="flex w-max shrink-0 items-center gap-1.5">
        <StreamWindowControls
          streamId={streamId}
          onClose={onClose}
          isFolded={isFolded}
          title={hasTitle ? undefined : title}
        />
      </div>
      {hasTitle && <StreamMenu {...stream} />}
      <div
        ref={right}
        className={`ms-auto flex w-max shrink-0 items-center justify-self-end ${isFolded ? "gap-0.5" : "gap-1"}`}
      >
        <CreateThreadButton streamId={streamId} />
        <StreamViewSwitch {...stream} hasLabels={density === "full"} />
        {children}
        {!hasTitle && <StreamNotificationsButton {...stream} />}
        <StreamSettingsButton {...stream} />
      </div>
    </header>
  );
}
