import { messagePlainText } from "@/entities/messages/plainText";

/** What an app is for, where there is room for a line or two. Its description is a whole article. */
export function appSummary({ description }: { description?: string | null }): string {
  const [first = ""] = (description ?? "").trim().split(/\n\s*\n/);
  return messagePlainText(first);
}
