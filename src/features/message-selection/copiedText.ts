import type { MessageSnapshot } from "./store";

/** The words of several messages, each speaker named once in a row; empty when none has any. */
export function copiedText(snapshots: readonly MessageSnapshot[]): string {
  const spoken = snapshots.flatMap(({ authorName, textPreview }) =>
    textPreview?.trim() ? { authorName, textPreview } : [],
  );
  if (spoken.length === 1) return spoken[0]?.textPreview ?? "";
  return spoken
    .map(({ authorName, textPreview }, index) =>
      spoken[index - 1]?.authorName === authorName ? textPreview : `${authorName}:\n${textPreview}`,
    )
    .join("\n\n");
}
