import type { SocketPublicApi } from "./socketApi";
import type { TeamSocketClient } from "./TeamSocketClient";

/** One connection for all who need it: it lives as long as somebody holds it. */
export class SharedClient {
  refCount = 0;
  #endTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly client: TeamSocketClient,
    /** Begins its lines in the console. */
    private readonly label: string,
    private readonly onEnd: () => void,
  ) {
    client.connect();
  }

  hold(token: string): SocketPublicApi {
    clearTimeout(this.#endTimer);
    this.client.updateToken(token);
    this.refCount++;
    return this.client.api;
  }

  release(): void {
    const { refCount } = this;
    if (refCount <= 0) {
      console.error(`${this.label} release вызван при refCount <= 0 (double-release?)`, {
        teamId: this.client.teamId,
        endpoint: this.client.endpoint,
        refCount,
      });
      return;
    }
    this.refCount--;
    if (this.refCount > 0) return;
    // A screen that changes what it shows lets go and takes hold again in the same turn.
    this.#endTimer = setTimeout(() => {
      this.end("Ошибка при отложенном disconnect");
      this.onEnd();
    });
  }

  end(complaint = "disconnect error during cleanup"): void {
    clearTimeout(this.#endTimer);
    try {
      this.client.disconnect();
    } catch (error) {
      console.error(`${this.label} ${complaint}`, error);
    }
  }

  forceReconnect(): void {
    try {
      this.client.forceReconnect();
    } catch (error) {
      console.error(`${this.label} forceReconnect failed`, { teamId: this.client.teamId, error });
    }
  }
}
