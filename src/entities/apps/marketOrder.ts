import type { CatalogApp } from "./records";

/** The builder first, then by launches, and of equal ones the newest. */
export const inMarketOrder = (apps: readonly CatalogApp[]): CatalogApp[] =>
  apps.toSorted(
    (a, b) =>
      Number(b.isBuilder) - Number(a.isBuilder) ||
      b.installationsCount - a.installationsCount ||
      (b.publishedAt ?? 0) - (a.publishedAt ?? 0),
  );
