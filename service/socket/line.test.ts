import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WebSocket } from "ws";
import { Line } from "./line.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("after a stall an answer comes behind the news that waited before it", () => {
  const send = vi.fn();
  const socket = Object.assign(new EventEmitter(), { OPEN: 1, readyState: 1, send });
  const answer = (question: string) => line.send(`answer to ${question}`);
  const line = new Line(socket as unknown as WebSocket, answer, () => {});

  line.stall(100, "deliver");
  socket.emit("message", "a question");
  line.send("news");
  vi.advanceTimersByTime(100);
  line.send("later news");
  expect(send.mock.calls.flat()).toEqual(["news", "answer to a question", "later news"]);
});
