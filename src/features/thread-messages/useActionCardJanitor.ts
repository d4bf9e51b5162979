import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";

type Id = string | number;

export interface ActionCardJanitorInputs {
  enabled: boolean;
  chatId: Id | null | undefined;
  adapter: ThreadAdapter;
  buildScope: (threadId: Id | null | undefined) => ThreadScope | null;
  messages: readonly ThreadMessage[];
  viewerId: string | null;
  isPaginationInFlight: (threadId: Id) => boolean;
}

export function useActionCardJanitor(_inputs: ActionCardJanitorInputs): void {}
