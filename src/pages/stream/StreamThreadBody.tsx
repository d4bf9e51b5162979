import type { ReactNode } from "react";
import { offers } from "@/shared/config/contours";
import { Thread } from "@/widgets/thread/Thread";

/** What members and guests alike see of a stream's chat. Stands inside `Thread.Root`. */
export function StreamThreadBody({ header }: { header: ReactNode }) {
  const hasChannels = offers("channels");
  return (
    <>
      <Thread.MainColumn>
        <Thread.ConversationCallBar />
        {header}
        <Thread.MediaPlayerBar />
        <Thread.PinnedBanner />
        <Thread.Messages />
        <Thread.Composer
          headerBanner={hasChannels && <Thread.BroadcastRecipientsBar />}
          toolbarExtras={hasChannels && <Thread.BroadcastToggleButton />}
        />
      </Thread.MainColumn>
      <Thread.Sidebar />
    </>
  );
}
