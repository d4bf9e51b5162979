import type { Page } from "playwright-core";

/** Here the details stand beside the chat. */
export const VERY_WIDE = { width: 1920, height: 900 };

export const relations = (page: Page) => page.getByRole("region", { name: "Связи" });
export const relation = (page: Page, name: string) =>
  relations(page).getByRole("listitem").filter({ hasText: name });
export const graph = (page: Page) => page.getByRole("dialog", { name: "Граф связей" });
