/*
 * Carries messages between pages and the host's listeners. Plain messages are emitted on
 * `ipcMain`, calls that expect a result go through `answer`, and synchronous ones arrive at a
 * small local HTTP server.
 */
import { EventEmitter, once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

type Handler = (event: object, ...args: unknown[]) => unknown;

class IpcMain extends EventEmitter {
  #handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler) {
    // A channel has one handler: a second registration replaces the first.
    this.#handlers.set(channel, handler);
  }
  async answer(channel: string, event: object, args: unknown[]) {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler for ${channel}`);
    return handler(event, ...args);
  }
}
export const ipcMain = new IpcMain();

/** A page can only wait for an answer by a request that holds it up. */
const server = createServer(async (request, response) => {
  const { channel, args } = JSON.parse(Buffer.concat(await request.toArray()).toString());
  const event = { returnValue: undefined };
  // Listeners run before `emit` returns, so a `returnValue` they set at once is sent; one set
  // after an await comes too late.
  ipcMain.emit(channel, event, ...args);
  response.writeHead(200, { "access-control-allow-origin": "*", "content-type": "application/json" });
  response.end(JSON.stringify({ value: event.returnValue }));
});

export async function openMessages() {
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  return () => {
    server.close();
    // Connections kept open would otherwise hold the server up.
    server.closeAllConnections();
  };
}

export const syncUrl = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
