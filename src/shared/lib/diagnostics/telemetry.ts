export interface Breadcrumb {
  category: string;
  message: string;
  level: "info" | "warning" | "error";
  data?: unknown;
}

interface TelemetryScope {
  setLevel(level: string): void;
  setFingerprint(parts: string[]): void;
  setExtras(extras: Record<string, unknown>): void;
  setExtra(key: string, value: unknown): void;
  setTag(key: string, value: string): void;
  setContext(name: string, context: Record<string, unknown> | null): void;
}

interface Telemetry {
  addBreadcrumb(breadcrumb: Breadcrumb): void;
  captureException(error: unknown): void;
  captureMessage(message: string): void;
  setTag(key: string, value: string): void;
  setContext(name: string, context: Record<string, unknown> | null): void;
  withScope(fn: (scope: TelemetryScope) => void): void;
}

const ignore = () => {};

const scope: TelemetryScope = {
  setLevel: ignore,
  setFingerprint: ignore,
  setExtras: ignore,
  setExtra: ignore,
  setTag: ignore,
  setContext: ignore,
};

/** Error reports go nowhere yet. A service that collects them is attached here, and only here. */
export const telemetry: Telemetry = {
  addBreadcrumb: ignore,
  captureException: ignore,
  captureMessage: ignore,
  setTag: ignore,
  setContext: ignore,
  withScope: (fn) => fn(scope),
};
