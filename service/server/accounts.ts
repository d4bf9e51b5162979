import { randomUUID } from "node:crypto";
import { type Claims, readToken, signToken } from "./jwt.ts";

/** Times are in seconds. */
export interface TokenPair {
  access: string;
  access_expires_at: number;
  refresh: string;
  refresh_expires_at: number;
}

export interface TokenLives {
  access_life_s?: number;
  refresh_life_s?: number;
}

/** The three kinds that a person's browser holds. */
export const TOKEN_USES = ["access", "refresh", "workspace"] as const;
type TokenUse = (typeof TOKEN_USES)[number];

type Channel = "sms" | "push" | "system_chat" | "telegram";

/** What the next sign-in meets, when a test wants something of it. */
export interface SignInPlan {
  phone?: string;
  code?: string;
  code_length?: number;
  attempts?: number;
  resend_after_s?: number;
  channel?: Channel;
  error_code?: string;
  data?: Record<string, unknown>;
  is_new_user?: boolean;
}

export interface CodeRequest {
  id: string;
  phone: string;
  code: string;
  /** Only this code is right; otherwise any but zeros. */
  isExact: boolean;
  attemptsLeft: number;
  expiresAt: number;
  resendAt: number;
  channel: Channel;
  plan: SignInPlan | undefined;
}

const ACCESS_LIFE_S = 15 * 60;
const REFRESH_LIFE_S = 30 * 24 * 3600;
// The answer to a renewal may have been lost, so the old token gives the same pair again for this long.
const REPEAT_MS = 60_000;

/** Who may sign in how, and which tokens are good. Outlives the worlds, as browsers keep their tokens. */
export class Accounts {
  readonly codeRequests = new Map<string, CodeRequest>();
  plans: SignInPlan[] = [];
  readonly #accessLives = new Map<string, number>();
  readonly #renewals = new Map<string, { pair: TokenPair; until: number }>();
  readonly #endedSessions = new Set<string>();
  // A token's jti begins with its generation; raising a person's generation ends all earlier ones.
  readonly #generations: Record<TokenUse, Map<string, number>> = {
    access: new Map(),
    refresh: new Map(),
    workspace: new Map(),
  };

  /** What tests have set ends with the world. */
  reset(): void {
    this.codeRequests.clear();
    this.plans = [];
    this.#accessLives.clear();
  }

  issue(userId: string, now: number, lives: TokenLives = {}, session: string = randomUUID()): TokenPair {
    const accessExp = this.#accessEnd(userId, now, lives.access_life_s);
    const refreshExp = Math.floor(now / 1000 + (lives.refresh_life_s ?? REFRESH_LIFE_S));
    return {
      access: signToken(this.#claims(userId, "access", accessExp, session)),
      access_expires_at: accessExp,
      refresh: signToken(this.#claims(userId, "refresh", refreshExp, session)),
      refresh_expires_at: refreshExp,
    };
  }

  /** A token that opens one workspace, and tells by itself which. */
  issueForWorkspace(userId: string, workspace: string, now: number, session: string) {
    const exp = this.#accessEnd(userId, now);
    const claims = this.#claims(userId, "workspace", exp, session);
    return { token: signToken({ ...claims, workspace }), expires_at: exp * 1000 };
  }

  #accessEnd(userId: string, now: number, life = this.#accessLives.get(userId) ?? ACCESS_LIFE_S): number {
    return Math.floor(now / 1000 + life);
  }

  #claims(userId: string, use: TokenUse, exp: number, session: string): Claims {
    const generation = this.#generations[use].get(userId) ?? 0;
    return { user_id: userId, exp, jti: `${generation}.${randomUUID()}`, session, use };
  }

  /** The claims of a token that is good now for this use. */
  read(token: string, use: TokenUse | "guest", now: number): Claims | null {
    const claims = readToken(token);
    if (!claims || claims.use !== use || claims.exp * 1000 <= now) return null;
    if (typeof claims.session === "string" && this.#endedSessions.has(claims.session)) return null;
    const generation = use === "guest" ? 0 : this.#generations[use].get(claims.user_id);
    return Number.parseInt(claims.jti, 10) < (generation ?? 0) ? null : claims;
  }

  renew(refresh: string, now: number): { userId: string; pair: TokenPair } | null {
    const claims = this.read(refresh, "refresh", now);
    if (!claims) return null;
    const userId = claims.user_id;
    const earlier = this.#renewals.get(claims.jti);
    if (earlier) return earlier.until > now ? { userId, pair: earlier.pair } : null;
    const pair = this.issue(userId, now, {}, String(claims.session));
    this.#renewals.set(claims.jti, { pair, until: now + REPEAT_MS });
    return { userId, pair };
  }

  endSession(session: string): void {
    this.#endedSessions.add(session);
  }

  endTokens(userId: string, use: TokenUse): void {
    const generations = this.#generations[use];
    generations.set(userId, (generations.get(userId) ?? 0) + 1);
  }

  /** How long the person's next access tokens live. */
  setAccessLife(userId: string, seconds: number): void {
    this.#accessLives.set(userId, seconds);
  }

  planFor(phone: string): SignInPlan | undefined {
    return this.plans.find((plan) => !plan.phone || plan.phone === phone);
  }

  dropPlan(plan: SignInPlan | undefined): void {
    this.plans = this.plans.filter((other) => other !== plan);
  }
}
