import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

export function pickThreadAdapter(resource: ThreadResource): ThreadAdapter {
  throw new Error(`No adapter for ${resource}`);
}
