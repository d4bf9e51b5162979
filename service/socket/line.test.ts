import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WebSocket } from "ws";
import { Line } from "./line.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const send = vi.fn();

function openLine() {
  const socket = Object.assign(new EventEmitter(), { OPEN: 1, readyState: 1, send: send.mockReset() });
  const answer = (question: string) => line.send(`answer to ${question}`);
  const line = new Line(socket as unknown as WebSocket, answer, () => {});
  return { socket, line };
}

test("after a stall an answer comes behind the news that waited before it", () => {
  const { socket, line } = openLine();
  line.stall(100, "deliver");
  socket.emit("message", "a question");
  line.send("news");
  vi.advanceTimersByTime(100);
  line.send("later news");
  expect(send.mock.calls.flat()).toEqual(["news", "answer to a question", "later news"]);
});

test("a stall that follows another keeps back what waits, and loses nothing of it", () => {
  const { line } = openLine();
  line.stall(100, "deliver");
  line.send("news");
  line.stall(200, "deliver");
  vi.advanceTimersByTime(150);
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(50);
  expect(send.mock.calls.flat()).toEqual(["news"]);
});
