export type FetchPriority = "normal" | "high";

const ATTACHMENT_FETCH_SLOTS = 4;

const waiting: Record<FetchPriority, (() => void)[]> = { high: [], normal: [] };
let running = 0;

/** All files of the page share a few lines, so that a long list of pictures leaves room for other requests. */
export async function enqueueAttachmentFetch<T>(
  task: () => Promise<T>,
  { priority = "normal" }: { priority?: FetchPriority } = {},
): Promise<T> {
  if (running < ATTACHMENT_FETCH_SLOTS) running++;
  else await new Promise<void>((enter) => waiting[priority].push(enter));
  try {
    return await task();
  } finally {
    const next = waiting.high.shift() ?? waiting.normal.shift();
    if (next) next();
    else running--;
  }
}
