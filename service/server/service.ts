import { createWorld } from "../data/createWorld.ts";
import { createClock } from "../data/systemClock.ts";
import type { Person, ServiceKind, World } from "../data/world.ts";
import { accountRoutes } from "../routes/account.ts";
import { routes } from "../routes/all.ts";
import { authRoutes } from "../routes/auth.ts";
import { Hub } from "../socket/hub.ts";
import { TopicRules } from "../socket/topicRules.ts";
import { topicRules } from "../socket-rules/all.ts";
import { Accounts } from "./accounts.ts";
import { Entrance } from "./entrance.ts";
import { Log } from "./log.ts";
import { idOf } from "./patterns.ts";
import { Refusal } from "./route.ts";
import { RouteTable } from "./routeTable.ts";
import { Rules } from "./rules.ts";

export interface ServiceOptions {
  kind: ServiceKind;
  seed: number;
  /** Where the service's time begins; the machine's time when absent. */
  now?: number;
  script: boolean;
  location: "RUS" | "UZB";
  webDomain: string;
  mediaUrl: string | null;
}

/** The service without its ports: the world, who may enter it, and what tests have set. */
export class Service {
  readonly accounts = new Accounts();
  readonly rules = new Rules();
  readonly entrance = new Entrance();
  readonly log: Log;
  readonly hub: Hub;
  readonly routes: RouteTable;
  world: World;
  #clock;

  constructor(readonly options: ServiceOptions) {
    const world = () => this.world;
    this.log = new Log(world);
    this.hub = new Hub(world, new TopicRules(topicRules), this.log);
    this.routes = new RouteTable([...authRoutes(this.accounts), ...accountRoutes(this.accounts), ...routes]);
    this.#clock = createClock(options.now);
    this.world = this.#makeWorld(options);
  }

  /** A new world in place of the old one. Tokens stay good for people who still exist. */
  reset(change: Partial<Pick<ServiceOptions, "kind" | "seed" | "script">> = {}): void {
    this.stop();
    this.accounts.reset();
    this.rules.remove();
    this.entrance.open();
    this.log.clear();
    this.#clock = createClock(this.options.now);
    this.world = this.#makeWorld({ ...this.options, ...change });
  }

  /** As when the process dies and comes back with its database: the world stays, connections don't. */
  restart(downMs: number): void {
    this.hub.tear();
    this.hub.startAnew();
    this.entrance.closeFor(downMs);
  }

  /** Somebody whom a test names by id or by key. */
  personOf(idOrKey = ""): Person {
    const person = this.world.people.get(idOf(this.world, idOrKey));
    if (!person) throw new Refusal(404, "USER_NOT_FOUND", { message: `Nobody is called "${idOrKey}"` });
    return person;
  }

  readBearer(authorization: string | undefined): string | null {
    return this.#readPerson(authorization?.replace(/^Bearer /i, "") ?? "");
  }

  /** The socket also takes guests of a call, who are nobody's members. */
  readSocketUser(token: string): string | null {
    const guest = this.accounts.read(token, "guest", this.world.clock.now());
    return this.#readPerson(token) ?? guest?.user_id ?? null;
  }

  #readPerson(token: string): string | null {
    const userId = this.accounts.read(token, "access", this.world.clock.now())?.user_id;
    return userId !== undefined && this.world.people.has(userId) ? userId : null;
  }

  stop(): void {
    this.hub.dismiss();
    this.hub.startAnew();
    this.world.end();
    this.#clock.stop();
  }

  #makeWorld({ kind, location, mediaUrl, script, seed, webDomain }: ServiceOptions): World {
    const clock = this.#clock;
    const world = createWorld({
      ...{ kind, seed, clock, publisher: this.hub, mediaUrl, webDomain, location, script },
    });
    if (!mediaUrl) world.missingFeatures.add("media_port");
    return world;
  }
}
