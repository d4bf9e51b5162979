import type { StoreApi } from "zustand/vanilla";
import type { ComposerAttachment } from "@/entities/drafts/records";
import type { MissingFile } from "@/entities/messages/records";
import { isLargeUploadFile } from "@/entities/uploads/isLargeUploadFile";
import { randomId } from "@/shared/lib/randomId";
import { keepWords, readWords } from "@/shared/lib/storage/keptWords";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { deleteOutboxFiles, loadOutboxFiles, saveOutboxFiles } from "./outboxFiles";
import { parseLargeFile } from "./outboxRecords";

interface WaitingFiles {
  attached: ComposerAttachment[];
  /** Large ones, of which only names and sizes outlive the page. */
  missing: readonly MissingFile[];
}

const kindOf = ({ type }: ComposerAttachment) => (type === "media" ? type : ("file" as const));

/**
 * Small files that wait in a composer outlive its page, like its text. Of several windows with that chat one keeps
 * its files; when it is gone, the next one has them.
 */
export function keepComposerFiles(conversation: string, composer: StoreApi<WaitingFiles>): () => void {
  const key = `composer:${conversation}`;
  const ending = new AbortController();
  const { signal } = ending;

  async function keep() {
    // The bytes of sent files may stay when the page is closed right after.
    const kept = (await readWords(key)).get("")?.value;
    const left = kept ? await loadOutboxFiles(key) : null;
    const lost = parseList(asRecord(kept)?.large, parseLargeFile);
    if (signal.aborted) return;
    let saving: Promise<void> | undefined;
    const save = () => {
      const { attached, missing } = composer.getState();
      const small = attached
        .filter(({ file }) => !isLargeUploadFile(file))
        .map((item) => ({ file: item.file, type: kindOf(item) }));
      const large = attached
        .filter(({ file }) => isLargeUploadFile(file))
        .map((item) => {
          const { name, size, lastModified } = item.file;
          return { name, size, lastModified, type: kindOf(item) };
        });
      const isEmpty = attached.length + missing.length === 0;
      keepWords(key, isEmpty ? null : { large: [...missing, ...large] });
      saving = small.length > 0 ? saveOutboxFiles(key, small) : deleteOutboxFiles(key);
    };
    const stop = composer.subscribe((now, before) => {
      if (now.attached !== before.attached || now.missing !== before.missing) save();
    });
    const found = (left ?? []).map(({ file, type }) => ({
      id: randomId("file"),
      type,
      name: file.name,
      file,
    }));
    if (found.length + lost.length > 0) {
      composer.setState(({ attached, missing }) => ({
        attached: [...found, ...attached],
        missing: [...lost, ...missing],
      }));
    } else if (composer.getState().attached.length > 0) save();
    await new Promise((resolve) => signal.addEventListener("abort", resolve));
    stop();
    // The next one reads them at once.
    await saving;
  }

  // Without locks nobody could tell whose they are.
  navigator.locks?.request(`qlo-${key}`, { signal }, keep).catch(() => {});
  return () => ending.abort();
}
