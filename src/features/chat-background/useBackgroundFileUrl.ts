import { useEffect } from "react";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { getBackgroundFile } from "./files";

/** Null until the file is read, and when it is gone. */
export function useBackgroundFileUrl(fileId: string | null): string | null {
  const [url, setUrl] = useKeyedState<string | null>(fileId, null);
  useEffect(() => {
    if (!fileId) return;
    let isOver = false;
    let made: string | null = null;
    void getBackgroundFile(fileId).then((file) => {
      if (isOver || !file) return;
      made = URL.createObjectURL(file);
      setUrl(made);
    });
    return () => {
      isOver = true;
      if (made) URL.revokeObjectURL(made);
      setUrl(null);
    };
  }, [fileId, setUrl]);
  return url;
}
