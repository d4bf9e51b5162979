import type { TopicRule } from "./topic.ts";

export interface FoundRule {
  rule: TopicRule;
  params: Record<string, string>;
}

const KNOWN = /^(team|chats|apps|billing|global_users):/;

export class TopicRules {
  readonly #rules: { rule: TopicRule; pattern: RegExp; params: number }[];

  constructor(rules: readonly TopicRule[]) {
    this.#rules = rules
      .map((rule) => ({
        rule,
        pattern: new RegExp(`^${rule.topic.replace(/\{(\w+)\}/g, "(?<$1>[^:]+)")}$`),
        params: rule.topic.split("{").length,
      }))
      .sort((a, b) => a.params - b.params);
  }

  /** Null: nobody knows such topics. One of a known family without a rule can be joined, but stays silent. */
  find(topic: string): FoundRule | null {
    for (const { rule, pattern } of this.#rules) {
      const found = pattern.exec(topic);
      if (found) return { rule, params: { ...found.groups } };
    }
    return KNOWN.test(topic) ? { rule: { topic }, params: {} } : null;
  }
}
