import type { EventEmitter } from "node:events";
import type { Page } from "playwright-core";

interface Protocol extends EventEmitter {
  sessionId: string;
  send(command: string, parameters: object): Promise<unknown>;
}

/** Between the driver and its page. The driver shows it to nobody. */
export function protocolOf(page: Page): Protocol {
  const { _connection: connection } = page as unknown as {
    _connection: { toImpl(page: Page): { delegate: { _session: Protocol } } };
  };
  return connection.toImpl(page).delegate._session;
}
