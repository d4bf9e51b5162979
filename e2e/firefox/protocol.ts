import type { EventEmitter } from "node:events";
import type { Page } from "playwright-core";

interface Protocol extends EventEmitter {
  sessionId: string;
  send(command: string, parameters: object): Promise<unknown>;
}

interface Driver {
  delegate: {
    _session: Protocol;
    scrollRectIntoViewIfNeeded(element: DriverElement): Promise<"done">;
  };
  mouse: {
    move(progress: unknown, x: number, y: number): Promise<void>;
    click(progress: unknown, x: number, y: number, options: { clickCount?: number }): Promise<void>;
  };
}

interface DriverElement {
  evaluateInUtility<T>(run: (args: [unknown, Element, T]) => void, value: T): Promise<void>;
}

/** What drives the page. It is shown to nobody. */
export const driverOf = (page: Page): Driver =>
  (page as unknown as { _connection: { toImpl(page: Page): Driver } })._connection.toImpl(page);

/** Between the driver and its page. */
export const protocolOf = (page: Page) => driverOf(page).delegate._session;
