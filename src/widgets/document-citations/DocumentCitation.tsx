import { CitationCard } from "./CitationCard";
import { type CitationProps, useCitation } from "./useCitation";

/** A quote that knows whether its document still reads so. */
export default function DocumentCitation({ onOpen, ...quoted }: CitationProps) {
  const { ref, ...citation } = useCitation<HTMLDivElement>(quoted);
  return (
    <div ref={ref}>
      <CitationCard {...citation} onOpen={onOpen} />
    </div>
  );
}
