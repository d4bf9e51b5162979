export interface BroadcastEvent {
  topic: string;
  event: string;
  payload: unknown;
}

export function postRealtimeBroadcast(_event: BroadcastEvent): void {}

export function subscribeRealtimeBroadcast(_handler: (event: BroadcastEvent) => void): () => void {
  return () => {};
}
