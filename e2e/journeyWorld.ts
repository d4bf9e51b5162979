import { afterAll, beforeEach } from "vitest";
import { openWorld, type TestWorld } from "./world.ts";

/** One world for the journeys of a file. Each of them begins in the untouched demo, on its second try too. */
export async function openJourneyWorld(...options: Parameters<typeof openWorld>): Promise<TestWorld> {
  const world = await openWorld(...options);
  beforeEach(world.reset);
  afterAll(world.stop);
  return world;
}
