import WebSocket from "ws";
import { raceWithSignal } from "./async/abort";

/** Stands in for `fetch` and leads to a local service. That of Node.js refuses the signals of a test page. */
export function fetchFrom(serviceUrl: string) {
  const { fetch } = globalThis;
  return (path: string, { method, headers, body, signal }: RequestInit = {}) =>
    raceWithSignal(fetch(serviceUrl + path, { method, headers, body }), signal);
}

/** Stands in for `WebSocket` and leads to a local service. */
export function socketTo(serviceUrl: string): new (url: string) => WebSocket {
  const origin = serviceUrl.replace("http", "ws");
  return class extends WebSocket {
    constructor(url: string) {
      const { pathname, search } = new URL(url, location.href);
      super(origin + pathname + search);
    }
  };
}
