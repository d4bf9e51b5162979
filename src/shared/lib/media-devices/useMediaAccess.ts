import { useCallback, useEffect, useState } from "react";

type MediaAccessState = "granted" | "denied" | "prompt" | "unsupported";
export type CaptureKind = "audioinput" | "videoinput";

interface MediaAccess {
  state: MediaAccessState;
  devices: MediaDeviceInfo[];
  /** False until the browser has answered once. */
  ready: boolean;
}

const UNKNOWN: MediaAccess = { state: "prompt", devices: [], ready: false };

/** Whether the page may use the microphone or the camera, and which ones there are. */
export function useMediaAccess(kind: CaptureKind) {
  const [access, setAccess] = useState(UNKNOWN);
  const refresh = useCallback(async () => setAccess(await readMediaAccess(kind)), [kind]);
  const request = useCallback(async () => {
    await askForCapture(kind);
    await refresh();
  }, [kind, refresh]);

  useEffect(() => {
    void refresh();
    const stop = new AbortController();
    const { signal } = stop;
    captureDevices()?.addEventListener("devicechange", refresh, { signal });
    void queryPermission(kind).then((permission) =>
      permission?.addEventListener("change", refresh, { signal }),
    );
    return () => stop.abort();
  }, [kind, refresh]);

  return { ...access, request, refresh };
}

/** Browsers list the system's choice twice: under its name, and as "default" or "communications". */
export function dropAliasDevices(devices: MediaDeviceInfo[]): MediaDeviceInfo[] {
  const named = devices.filter(({ deviceId }) => deviceId !== "default" && deviceId !== "communications");
  return named.length > 0 ? named : devices;
}

/** Missing on pages without https and in old engines. */
function captureDevices(): MediaDevices | undefined {
  const devices: MediaDevices | undefined = navigator.mediaDevices;
  return typeof devices?.getUserMedia === "function" ? devices : undefined;
}

async function readMediaAccess(kind: CaptureKind): Promise<MediaAccess> {
  const capture = captureDevices();
  if (!capture) return { state: "unsupported", devices: [], ready: true };
  const permission = await queryPermission(kind);
  const all = await capture.enumerateDevices().catch(() => []);
  const devices = dropAliasDevices(all.filter((device) => device.kind === kind));
  // Names are told only to a page that may capture.
  const guess = devices.some(({ label }) => label) ? "granted" : "prompt";
  return { state: permission?.state ?? guess, devices, ready: true };
}

async function queryPermission(kind: CaptureKind): Promise<PermissionStatus | null> {
  try {
    return await navigator.permissions.query({ name: kind === "audioinput" ? "microphone" : "camera" });
  } catch {
    return null;
  }
}

async function askForCapture(kind: CaptureKind): Promise<void> {
  try {
    const stream = await captureDevices()?.getUserMedia(
      kind === "audioinput" ? { audio: true } : { video: true },
    );
    for (const track of stream?.getTracks() ?? []) track.stop();
  } catch {
    // A refusal shows in the state.
  }
}
