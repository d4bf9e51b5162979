import { Fragment } from "react";
import { splitEmojiSegments } from "./emojiSegments";

/** For emoji that the system cannot draw. */
export const EMOJI_PICTURE_CLASS = "font-['Emoji_Pictures',sans-serif] not-italic";

/** Text whose emoji show on every system. */
export function EmojiText({ text }: { text: string }) {
  return splitEmojiSegments(text).map(({ type, value }, index) =>
    type === "text" ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text never change places
      <Fragment key={index}>{value}</Fragment>
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: as above
      <span key={index} className={EMOJI_PICTURE_CLASS}>
        {value}
      </span>
    ),
  );
}
