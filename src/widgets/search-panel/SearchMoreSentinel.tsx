import { useEffect, useEffectEvent } from "react";
import { useInView } from "@/shared/lib/react/useInView";
import { ChatPickerSkeleton } from "@/shared/ui/pickers/ChatPickerSkeleton";

/** At the end of a list: asks for more when somebody comes near. */
export function SearchMoreSentinel({ isLoading, onVisible }: { isLoading: boolean; onVisible: () => void }) {
  const [ref, isVisible] = useInView({ rootMargin: "200px" });
  const load = useEffectEvent(onVisible);
  useEffect(() => {
    if (isVisible && !isLoading) load();
  }, [isVisible, isLoading]);
  return (
    <div ref={ref} data-testid="search-load-more-sentinel" className="min-h-px">
      {isLoading && <ChatPickerSkeleton rows={2} />}
    </div>
  );
}
