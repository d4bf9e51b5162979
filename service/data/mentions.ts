/** People whom a text addresses; "all" for everybody. */
export function mentionsIn(text: string | null): string[] {
  const found =
    text?.matchAll(/@\[(?:(?:user|digital_user|agent):([^\]\s]+)|all)\]|(?<!\S)@all(?![\w-])/g) ?? [];
  return [...found].map(([, id]) => id ?? "all");
}

/** What is said to the people whom a text addresses. */
export const withoutMentions = (text: string | null): string =>
  (text ?? "").replace(/@\[[^\]]+\][\s,]*/g, "");
