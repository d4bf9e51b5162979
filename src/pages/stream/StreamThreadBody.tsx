import type { ReactNode } from "react";
import { Thread } from "@/widgets/thread/Thread";

/** What members and guests alike see of a stream's chat. Stands inside `Thread.Root`. */
export function StreamThreadBody({ header }: { header: ReactNode }) {
  return (
    <>
      <Thread.MainColumn>
        <Thread.ConversationCallBar />
        {header}
        <Thread.MediaPlayerBar />
        <Thread.PinnedBanner />
        <Thread.Messages />
        <Thread.Composer />
      </Thread.MainColumn>
      <Thread.Sidebar />
      <Thread.Modals />
    </>
  );
}
