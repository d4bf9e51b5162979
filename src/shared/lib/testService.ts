import { afterAll, beforeAll, beforeEach, expect, vi } from "vitest";
import { type RunningService, start } from "../../../service/start.ts";
import { provideTestToken } from "./session/provideTestToken";
import { writeAccessToken } from "./storage/accessToken";
import { fetchFrom, socketTo } from "./testNetwork";

export interface TestPlace {
  id: string;
  stream_id?: string;
  /** Of a conversation, below the workspace's API. */
  path: string;
}

/** Gives the tests of a file a service that the page talks with. Each begins in its world untouched. */
export function serveTests(...options: Parameters<typeof start>) {
  let service: RunningService;
  let places: Record<string, TestPlace> = {};
  beforeAll(async () => {
    service = await start(...options);
  });
  afterAll(() => service.stop());
  beforeEach(async () => {
    vi.stubGlobal("fetch", fetchFrom(service.url));
    vi.stubGlobal("WebSocket", socketTo(service.url));
    ({ keys: places } = (await service.control("POST", "/reset")) as { keys: typeof places });
  });

  return {
    control: (...asked: Parameters<RunningService["control"]>) => service.control(...asked),
    /** A person or a place, by its key in that world. */
    place: (key: string): TestPlace => places[key] ?? { id: "", path: "" },
    /** The page hears nothing of what happens before. */
    joined: (topic: string) =>
      vi.waitFor(async () => {
        const sockets = (await service.control("GET", "/sockets")) as { topics: string[] }[];
        expect(sockets.flatMap(({ topics }) => topics)).toContain(topic);
      }),
    /** From then on the page asks in this person's name. Gives the access token. */
    async signIn(user = "owner"): Promise<string> {
      const session = await service.control("POST", "/session", { user });
      const { access, access_expires_at } = session as { access: string; access_expires_at: number };
      writeAccessToken(access, access_expires_at);
      provideTestToken(access);
      return access;
    },
  };
}
