import type { World } from "../data/world.ts";
import { isObject } from "./isObject.ts";
import { idOf, matches } from "./patterns.ts";

/** Makes calls misbehave. Of the outcomes a rule has one; a delay may come with any. */
export interface Rule {
  method?: string;
  path: string;
  user?: string;
  skip?: number;
  /** How often it applies; 0 = always. */
  times?: number;
  delay_ms?: number;
  status?: number;
  error_code?: string;
  message?: string;
  data?: unknown;
  headers?: Record<string, string>;
  merge?: unknown;
  body?: string;
  content_type?: string;
  cut?: number;
  drop?: boolean;
  lose?: boolean;
  hold?: boolean;
}

export interface LiveRule extends Rule {
  id: string;
  hits: number;
}

interface Kept {
  rule: LiveRule;
  toSkip: number;
  release: () => void;
  released: Promise<void>;
}

export class Rules {
  #kept: Kept[] = [];
  #count = 0;

  add(rule: Rule): string {
    this.#count += 1;
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    const live = { ...rule, id: String(this.#count), hits: 0 };
    this.#kept.push({ rule: live, toSkip: rule.skip ?? 0, release, released });
    return live.id;
  }

  list(): LiveRule[] {
    return this.#kept.map(({ rule }) => rule);
  }

  /** Held answers go on: nobody could release them any more. */
  remove(id?: string): void {
    for (const { rule, release } of this.#kept) if (!id || rule.id === id) release();
    this.#kept = id ? this.#kept.filter(({ rule }) => rule.id !== id) : [];
  }

  release(id: string): boolean {
    const kept = this.#kept.find(({ rule }) => rule.id === id);
    kept?.release();
    return Boolean(kept);
  }

  /** The rule that this call meets, counted as used. */
  take(world: World, method: string, path: string, userId: string): LiveRule | null {
    for (const kept of this.#kept) {
      const { rule } = kept;
      if (rule.method && rule.method.toUpperCase() !== method) continue;
      if (rule.user && idOf(world, rule.user) !== userId) continue;
      const times = rule.times ?? 1;
      if ((times > 0 && rule.hits >= times) || !matches(world, rule.path, path)) continue;
      if (kept.toSkip > 0) {
        kept.toSkip -= 1;
        continue;
      }
      rule.hits += 1;
      return rule;
    }
    return null;
  }

  /** Until the rule lets the answer go. */
  async wait(rule: LiveRule): Promise<void> {
    if (rule.delay_ms) await new Promise((resolve) => setTimeout(resolve, rule.delay_ms));
    if (rule.hold) await this.#kept.find((kept) => kept.rule === rule)?.released;
  }
}

/** Lays a change over a JSON value: objects are merged, null removes a key, the rest is replaced. */
export function laidOver(value: unknown, change: unknown): unknown {
  if (!isObject(change)) return change;
  const merged: Record<string, unknown> = isObject(value) ? { ...value } : {};
  for (const [key, part] of Object.entries(change)) {
    if (part === null) delete merged[key];
    else merged[key] = laidOver(merged[key], part);
  }
  return merged;
}
