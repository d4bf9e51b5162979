import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { preferredDevices, usePreferredDevice } from "./preferredDevices";
import { acquireScreenAwake } from "./screenAwake";
import { dropAliasDevices, useMediaAccess } from "./useMediaAccess";

const KEY = "qlo.media-devices.v1";

afterEach(() => {
  for (const name of ["mediaDevices", "permissions", "wakeLock"]) Reflect.deleteProperty(navigator, name);
});

const giveBrowser = (name: string, value: unknown) =>
  Object.defineProperty(navigator, name, { value, configurable: true });

const Microphone = () => usePreferredDevice("audioinput")[0] ?? "any";

test("the chosen devices outlive bad records and follow other tabs", async () => {
  localStorage.setItem(KEY, '{"audioinput":5,"videoinput":"","speaker":"x","audiooutput":"out"}');
  expect(preferredDevices.read()).toEqual({ audiooutput: "out" });
  const { host } = await showOnTestPage(<Microphone />);
  await act(() => preferredDevices.set("audioinput", "mic"));
  expect(host.textContent).toBe("mic");
  preferredDevices.set("audiooutput", "");
  expect(preferredDevices.read()).toEqual({ audioinput: "mic" });
  await act(() => preferredDevices.set("audioinput", null));
  expect(localStorage.getItem(KEY)).toBeNull();
  localStorage.setItem(KEY, '{"audioinput":"headset"}');
  await act(() => window.dispatchEvent(new StorageEvent("storage", { key: KEY })));
  expect(host.textContent).toBe("headset");
});

const device = (deviceId: string, label = "", kind: MediaDeviceKind = "audioinput"): MediaDeviceInfo => ({
  deviceId,
  label,
  kind,
  groupId: "",
  toJSON: () => ({}),
});

test("the system's choice is listed only when there is nothing else", () => {
  const [system, calls, headset] = [device("default"), device("communications"), device("headset")];
  expect(dropAliasDevices([system, calls, headset])).toEqual([headset]);
  expect(dropAliasDevices([system])).toEqual([system]);
});

const Access = () => {
  const { state, devices, ready } = useMediaAccess("audioinput");
  return ready ? `${state} ${devices.length}` : "";
};

test.each([
  { case: "asked before", permission: "denied", label: "", state: "denied 1" },
  {
    case: "no answer about permissions, names are told",
    permission: null,
    label: "Headset",
    state: "granted 1",
  },
  { case: "no answer about permissions, names are secret", permission: null, label: "", state: "prompt 1" },
  { case: "no capture at all", permission: "granted", label: null, state: "unsupported 0" },
])("access to the microphone: $case", async ({ permission, label, state }) => {
  if (permission) {
    giveBrowser("permissions", {
      query: async () => Object.assign(new EventTarget(), { state: permission }),
    });
  }
  if (label !== null) {
    const devices = [device("headset", label), device("camera", "Camera", "videoinput")];
    giveBrowser(
      "mediaDevices",
      Object.assign(new EventTarget(), { getUserMedia: vi.fn(), enumerateDevices: async () => devices }),
    );
  }
  const { host } = await showOnTestPage(<Access />);
  await act(async () => {});
  expect(host.textContent).toBe(state);
});

test("the screen stays on until the last holder lets go, also when the browser answers late", async () => {
  let awake = 0;
  let grant = () => {};
  const request = () =>
    new Promise((resolve) => {
      grant = () => {
        awake++;
        const release = async () => {
          awake--;
        };
        resolve(Object.assign(new EventTarget(), { release }));
      };
    });
  giveBrowser("wakeLock", { request });
  const answer = async () => {
    grant();
    await Promise.resolve();
    await Promise.resolve();
  };

  const first = acquireScreenAwake();
  const second = acquireScreenAwake();
  await answer();
  first();
  first();
  expect(awake).toBe(1);
  second();
  expect(awake).toBe(0);

  acquireScreenAwake()();
  await answer();
  expect(awake).toBe(0);
});
