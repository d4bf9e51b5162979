import type { FeatureName } from "../data/features.ts";
import type { World } from "../data/world.ts";

/** A file of a multipart body. */
export interface UploadedFile {
  name: string;
  type: string;
  bytes: Buffer;
}

/** One REST call, as a handler sees it. Who calls is already known, unless the route is `open`. */
export interface Call {
  world: World;
  /** The id of the person whose token came with the call; "" on open routes. */
  userId: string;
  method: string;
  /** The API base as the page asked it, such as "/auth-api-uz"; "" on the media port. */
  base: string;
  /** The path below its API base, without the query. */
  path: string;
  params: Record<string, string>;
  query: URLSearchParams;
  /** The JSON body, or the text fields of a form. Outside input: read it with care. */
  body: Record<string, unknown>;
  files: Record<string, UploadedFile>;
  /** A body that is neither JSON nor a form, such as a part of an upload. */
  bytes: Buffer;
  headers: Record<string, string | undefined>;
  /** The Origin header of the page, "" when it sent none. */
  origin: string;
}

/** What stands in `data`; an `Answer` where a handler needs more than that. */
export type Handler = (call: Call) => unknown;

export class Answer {
  constructor(
    readonly body: unknown,
    readonly options: {
      status?: number;
      headers?: Record<string, string>;
      /** Keys beside `data`, such as `partial` and `total`. */
      beside?: Record<string, unknown>;
      /** The body is sent as it stands (bytes, a page), not wrapped in `data`. */
      raw?: boolean;
    } = {},
  ) {}
}

export const NO_CONTENT = new Answer(undefined, { status: 204 });

/** Every failure that a route tells its caller. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    readonly options: { data?: unknown; message?: string; headers?: Record<string, string> } = {},
  ) {
    super(options.message ?? code);
  }
}

export interface Route {
  method: string;
  /** "/chats/:chat/messages"; ids are in `params` by name. */
  path: string;
  handle: Handler;
  /**
   * The API that it belongs to, as two of them share paths: "/client-api" when absent.
   * "media" routes stand on the https port, where the path "/**" takes what no other route does.
   */
  api?: "auth-api" | "global-users-api" | "media";
  /** Only with a living signature, as `signAddress` gives it; media port only. */
  signed?: boolean;
  /** While this feature is switched off, the route is missing. */
  feature?: FeatureName;
  /** Answers without a token. */
  open?: boolean;
  /** Only where the service runs as this kind. */
  kind?: "registry";
  /** Fields of the body whose ids are texts here, though they are numbers elsewhere. */
  textIds?: string[];
}

export function route(method: string, path: string, handle: Handler, rest: Partial<Route> = {}): Route {
  return { method, path, handle, ...rest };
}

/** For services where each workspace has its own server. */
export const registryRoute = (method: string, path: string, handle: Handler, rest: Partial<Route> = {}) =>
  route(method, path, handle, { kind: "registry", ...rest });
