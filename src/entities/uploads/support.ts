import { offers } from "@/shared/config/contours";
import type { UploadTarget } from "./records";

export type LargeUploadsSupport = "unknown" | "available" | "missing";

let support: LargeUploadsSupport = "unknown";
let probe: Promise<LargeUploadsSupport> | null = null;

/** Whether files above 200 MB are sent in parts before their message. The parts need signed addresses. */
export const supportsLargeUploads = (): boolean => offers("signedFiles");

/** What is known of this service so far. */
export function getLargeUploadsSupport(): LargeUploadsSupport {
  return supportsLargeUploads() ? support : "missing";
}

export function setLargeUploadsSupport(value: LargeUploadsSupport): void {
  support = value;
}

/** Asks the service when nothing is known yet; "unknown" when it can't be reached. */
export function probeLargeUploadsSupport(target: UploadTarget): Promise<LargeUploadsSupport> {
  const known = getLargeUploadsSupport();
  if (known !== "unknown") return Promise.resolve(known);
  probe ??= ask(target).finally(() => {
    probe = null;
  });
  return probe;
}

async function ask(target: UploadTarget): Promise<LargeUploadsSupport> {
  try {
    const { probeUploadsRoute } = await import("./api");
    support = await probeUploadsRoute(target);
    return support;
  } catch {
    return "unknown";
  }
}
