import "fake-indexeddb/auto";
import { afterEach } from "vitest";

// Files share one environment, so what a test stored must not reach the next one.
afterEach(() => {
  if (typeof localStorage === "undefined") return;
  localStorage.clear();
  sessionStorage.clear();
});
