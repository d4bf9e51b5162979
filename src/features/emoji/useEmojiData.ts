import { useEffect, useState } from "react";
import {
  buildEmojiSearchIndex,
  type EmojiRecord,
  type EmojiSearchIndex,
  loadEmojiRecords,
} from "./catalogue";

type EmojiData =
  { state: "loading" | "error" } | { state: "ready"; records: EmojiRecord[]; index: EmojiSearchIndex };

export function useEmojiData(): EmojiData & { retry: () => void } {
  const [data, setData] = useState<EmojiData>({ state: "loading" });
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads anew.
  useEffect(() => {
    let isLatest = true;
    loadEmojiRecords().then(
      (records) => {
        if (isLatest) setData({ state: "ready", records, index: buildEmojiSearchIndex(records) });
      },
      () => {
        if (isLatest) setData({ state: "error" });
      },
    );
    return () => {
      isLatest = false;
    };
  }, [attempt]);

  return {
    ...data,
    retry() {
      setData({ state: "loading" });
      setAttempt((now) => now + 1);
    },
  };
}
