/** The service's time. Everything that ends by itself follows it, so that tests can move it. */
export interface Clock {
  now(): number;
  /** Runs once when the time has come, also when the clock is moved there; returns the undo. */
  at(time: number, run: () => void): () => void;
  advance(ms: number): void;
  set(time: number): void;
  freeze(): void;
  resume(): void;
}
