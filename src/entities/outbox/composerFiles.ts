import type { StoreApi } from "zustand/vanilla";
import type { ComposerAttachment } from "@/entities/drafts/records";
import { isLargeUploadFile } from "@/entities/uploads/isLargeUploadFile";
import { randomId } from "@/shared/lib/randomId";
import { keepWords, readWords } from "@/shared/lib/storage/keptWords";
import { deleteOutboxFiles, loadOutboxFiles, saveOutboxFiles } from "./outboxFiles";

/**
 * Small files that wait in a composer outlive its page, like its text. Of several windows with that chat one keeps
 * its files; when it is gone, the next one has them.
 */
export function keepComposerFiles(
  conversation: string,
  composer: StoreApi<{ attached: ComposerAttachment[] }>,
): () => void {
  const key = `composer:${conversation}`;
  const ending = new AbortController();
  const { signal } = ending;

  async function keep() {
    // The bytes of sent files may stay when the page is closed right after.
    const isLeft = (await readWords(key)).get("")?.value;
    const left = isLeft ? await loadOutboxFiles(key) : null;
    if (signal.aborted) return;
    let saving: Promise<void> | undefined;
    const save = () => {
      const small = composer
        .getState()
        .attached.filter(({ file }) => !isLargeUploadFile(file))
        .map(({ file, type }) => ({ file, type: type === "media" ? type : ("file" as const) }));
      keepWords(key, small.length > 0 || null);
      saving = small.length > 0 ? saveOutboxFiles(key, small) : deleteOutboxFiles(key);
    };
    const stop = composer.subscribe((now, before) => {
      if (now.attached !== before.attached) save();
    });
    const found = left?.map(({ file, type }) => ({ id: randomId("file"), type, name: file.name, file }));
    if (found) composer.setState(({ attached }) => ({ attached: [...found, ...attached] }));
    else if (composer.getState().attached.length > 0) save();
    await new Promise((resolve) => signal.addEventListener("abort", resolve));
    stop();
    // The next one reads them at once.
    await saving;
  }

  // Without locks nobody could tell whose they are.
  navigator.locks?.request(`qlo-${key}`, { signal }, keep).catch(() => {});
  return () => ending.abort();
}
