// @vitest-environment jsdom
import { afterAll, beforeAll, test, vi } from "vitest";
import { type RunningService, start } from "../../../service/start.ts";
import { runStorm } from "./runStorm";

let service: RunningService;

beforeAll(async () => {
  service = await start({ media_port: null, script: false });
});
afterAll(() => service.stop());

// `npm run soak` goes on with other seeds.
test.each([1, 3, 4])("after storm %i everybody sees what the service knows", { timeout: 180_000 }, (seed) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  return runStorm(service, seed);
});
