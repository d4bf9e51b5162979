import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { type TypingEntry, typingNamesLine, typingText } from "./typingStore";

const DOT_DELAYS_MS = [0, 200, 400];

/** The last row of the timeline while somebody types. */
export function TypingIndicator({ users, showNames = true }: { users: TypingEntry[]; showNames?: boolean }) {
  const { t } = useI18n();
  const text = typingText(users, t);
  if (!text) return null;
  return (
    <div role="status" aria-atomic data-testid="typing-indicator" className="flex items-center gap-2 py-1">
      <span data-testid="typing-label" className="sr-only">
        {text}
      </span>
      <span className="w-8 shrink-0" />
      <span
        aria-hidden
        className={mergeClassNames(
          "typing-plate-enter flex h-8 min-w-0 items-center gap-2 rounded-full border border-bubble-border bg-bubble-other px-3 text-muted-foreground",
          "transition duration-hover starting:translate-y-1 starting:opacity-0 motion-reduce:transition-none",
        )}
      >
        {showNames && (
          <span data-testid="typing-text" className="truncate text-ui">
            {typingNamesLine(users, t)}
          </span>
        )}
        <span className="flex shrink-0 items-center gap-1">
          {DOT_DELAYS_MS.map((delay) => (
            <span
              key={delay}
              className="size-1.5 animate-pulse rounded-full bg-muted-foreground motion-reduce:animate-none"
              style={{ animationDelay: `${delay}ms` }}
            />
          ))}
        </span>
      </span>
    </div>
  );
}
