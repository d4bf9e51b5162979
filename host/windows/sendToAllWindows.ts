import { livingWindows } from "./navigation.ts";

export function sendToAllWindows(channel: string, ...values: unknown[]): void {
  for (const { webContents } of livingWindows()) webContents.send(channel, ...values);
}
