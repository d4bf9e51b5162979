import type { PlatformProbe } from "./platformProbe";
import type { ScrollPort } from "./scrollPort";

export type ScrollDirection = "idle" | "forward" | "backward";

/** By how much the echo of an own move may be off. */
const TOLERANCE_PX = 1;

export interface ScrollJumpSchedulerOptions {
  scrollPort: Pick<ScrollPort, "scrollByRelative">;
  platform: PlatformProbe;
}

/**
 * Applies the list's own scroll corrections. It holds them back while a finger is down, and on iOS while the
 * page still glides, where a correction would stop the movement; and it knows their echo among scroll events.
 */
export class ScrollJumpScheduler {
  private readonly scrollPort: Pick<ScrollPort, "scrollByRelative">;
  private readonly platform: PlatformProbe;
  private pendingJump = 0;
  private flushedJump = 0;
  private touchActive = false;
  private scrollDir: ScrollDirection = "idle";

  constructor({ scrollPort, platform }: ScrollJumpSchedulerOptions) {
    this.scrollPort = scrollPort;
    this.platform = platform;
  }

  /** The sum of the corrections held back. */
  get pending(): number {
    return this.pendingJump;
  }

  get hasPending(): boolean {
    return this.pendingJump !== 0;
  }

  get gated(): boolean {
    return this.touchActive || (this.scrollDir !== "idle" && this.platform.isIOSWebKit());
  }

  setTouchActive(active: boolean): void {
    this.touchActive = active;
  }

  setScrollDir(dir: ScrollDirection): void {
    this.scrollDir = dir;
  }

  requestJump(delta: number): void {
    // With what was held back it is one move: two would not be known by their echo.
    this.pendingJump += delta;
    if (!this.gated) this.flushPending();
  }

  flushPending(): void {
    const delta = this.pendingJump;
    if (delta === 0) return;
    this.pendingJump = 0;
    this.apply(delta);
  }

  cancelPending(): void {
    this.pendingJump = 0;
  }

  /** Tells of an absolute move that the engine made itself. */
  markSelfScroll(delta: number): void {
    if (delta !== 0) this.flushedJump = delta;
  }

  /** Whether a scroll event is the echo of the last own move. */
  consumeSelfScroll(delta: number): boolean {
    if (this.flushedJump === 0 || Math.abs(delta) > Math.abs(this.flushedJump) + TOLERANCE_PX) return false;
    this.flushedJump = 0;
    return true;
  }

  private apply(delta: number): void {
    this.flushedJump = delta;
    this.scrollPort.scrollByRelative(delta);
  }
}
