import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { useSendSoundPreference, useSoundPreference } from "./soundPreferences";

/** An audio device that writes down what it is asked to play, with the gain. */
class FakeAudio {
  static state = "running";
  /** How long the browser takes to let a suspended context sound. */
  static resumeMs = 0;
  static played: { seconds: number; gain: number }[] = [];
  /** The page's one. */
  static made: FakeAudio | undefined;

  constructor() {
    FakeAudio.made = this;
  }
  state = FakeAudio.state;
  sampleRate = 8000;
  currentTime = 0;
  destination = {};

  async suspend() {
    this.state = "suspended";
  }
  async resume() {
    if (this.state === "running") return;
    await new Promise((resolve) => setTimeout(resolve, FakeAudio.resumeMs));
    this.state = FakeAudio.state;
  }
  createBuffer = (_channels: number, length: number) => ({ length, copyToChannel() {} });
  createGain = () => ({
    gain: { value: 1, setValueAtTime() {}, linearRampToValueAtTime() {} },
    connect: () => {},
    disconnect() {},
  });
  createBufferSource = () => {
    let volume = { gain: { value: 1 } };
    const { sampleRate } = this;
    const source = {
      buffer: { length: 0 },
      connect: (target: typeof volume) => {
        volume = target;
        return target;
      },
      onended: () => {},
      start() {
        const seconds = source.buffer.length / sampleRate;
        FakeAudio.played.push({ seconds, gain: volume.gain.value });
        setTimeout(() => source.onended(), seconds * 1000);
      },
      stop() {},
      disconnect() {},
    };
    return source;
  };
  createOscillator = () => ({
    frequency: { value: 0, setValueAtTime() {} },
    connect() {},
    start: () => FakeAudio.played.push({ seconds: Number.POSITIVE_INFINITY, gain: 0 }),
    stop() {},
    disconnect() {},
  });
}

beforeEach(() => {
  // The page's audio context lives as long as the page, so each test needs a page of its own.
  vi.resetModules();
  vi.useFakeTimers();
  vi.stubGlobal("AudioContext", FakeAudio);
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  Object.assign(FakeAudio, { state: "running", resumeMs: 0, played: [] });
  return () => vi.useRealTimers();
});

const Page = ({ useSounds }: { useSounds: () => void }) => {
  useSounds();
  return null;
};

const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test("calls ring only after the page was touched, as often as asked, and fall silent at once", async () => {
  const { useUnlockNotificationSounds } = await import("./audioContext");
  const { startRingtone, stopRingtone } = await import("./ringtone");
  const { startDialTone, stopDialTone } = await import("./dialTone");
  FakeAudio.state = "suspended";
  await showOnTestPage(<Page useSounds={useUnlockNotificationSounds} />);
  await wait(0);
  expect(startRingtone()).toBe(false);
  startDialTone();
  expect(FakeAudio.played).toEqual([]);

  FakeAudio.state = "running";
  window.dispatchEvent(new Event("keydown"));
  await wait(0);
  expect(startRingtone({ repeats: 3 })).toBe(true);
  await wait(20_000);
  expect(FakeAudio.played).toEqual(Array(3).fill({ seconds: 3.22, gain: 0.55 }));
  stopRingtone();
  startRingtone({ quiet: true });
  await wait(3600);
  stopRingtone();
  await wait(20_000);
  expect(FakeAudio.played.slice(3)).toEqual(Array(2).fill({ seconds: 2.37, gain: 0.25 }));
  startDialTone();
  stopDialTone();
  expect(FakeAudio.played).toHaveLength(6);
});

test("a message sounds once, for somebody who looks at the page and wants to hear it", async () => {
  const { playNotificationSound } = await import("./notificationSound");
  const { notificationSoundPref, sendSoundPref } = await import("./soundPreferences");
  const heard = async (...[kind, options]: Parameters<typeof playNotificationSound>) => {
    const before = FakeAudio.played.length;
    playNotificationSound(kind, options);
    await wait(0);
    return FakeAudio.played.length > before;
  };
  expect(await heard("received")).toBe(true);
  await wait(200);
  expect(await heard("received")).toBe(false);
  expect(await heard("sent")).toBe(true);
  await wait(200);
  expect(await heard("received")).toBe(true);

  await wait(400);
  sendSoundPref.write(false);
  expect(await heard("sent")).toBe(false);
  expect(await heard("received")).toBe(true);
  await wait(400);
  vi.spyOn(document, "hasFocus").mockReturnValue(false);
  expect(await heard("received")).toBe(false);
  expect(await heard("received", { evenInBackground: true })).toBe(true);
  await wait(400);
  notificationSoundPref.write(false);
  expect(await heard("received", { evenInBackground: true })).toBe(false);
});

test.each([
  [200, 1],
  [400, 0],
])("when the browser needs %i ms to let the page sound, a message is heard %i times", async (ms, times) => {
  const { playNotificationSound } = await import("./notificationSound");
  FakeAudio.state = "suspended";
  FakeAudio.resumeMs = ms;
  playNotificationSound("received");
  FakeAudio.state = "running";
  await wait(1000);
  expect(FakeAudio.played).toHaveLength(times);
});

test("the audio device works only while something sounds", async () => {
  const { useUnlockNotificationSounds } = await import("./audioContext");
  const { playNotificationSound } = await import("./notificationSound");
  const { startRingtone, stopRingtone } = await import("./ringtone");
  await showOnTestPage(<Page useSounds={useUnlockNotificationSounds} />);
  await wait(0);
  expect(FakeAudio.made?.state).toBe("suspended");
  startRingtone();
  playNotificationSound("received");
  await wait(2000);
  expect(FakeAudio.made?.state).toBe("running");
  stopRingtone();
  await wait(0);
  expect(FakeAudio.made?.state).toBe("suspended");
  playNotificationSound("sent");
  await wait(0);
  expect(FakeAudio.made?.state).toBe("running");
  await wait(2000);
  expect(FakeAudio.made?.state).toBe("suspended");
});

test("the chime of a call doesn't wait for the browser", async () => {
  const { playJoinChime } = await import("./joinChime");
  Object.assign(FakeAudio, { state: "suspended", resumeMs: 400 });
  playJoinChime();
  expect(FakeAudio.played).toEqual([{ seconds: 0.23, gain: 0.6 }]);
});

test("each sound has its length, its loudness and its notes", async () => {
  const { renderNotificationSound } = await import("./renderNotificationSound");
  const { renderRingtone } = await import("./renderRingtone");
  const { renderJoinChime } = await import("./joinChime");
  const rate = 16_000;
  /** The strength of a frequency within a stretch of the sound. */
  const strength = (samples: Float32Array, hertz: number, [from, to]: readonly [number, number]) => {
    let [real, imaginary] = [0, 0];
    samples.subarray(from * rate, to * rate).forEach((sample, n) => {
      real += sample * Math.cos((2 * Math.PI * hertz * n) / rate);
      imaginary += sample * Math.sin((2 * Math.PI * hertz * n) / rate);
    });
    return Math.hypot(real, imaginary);
  };
  const cases = [
    { samples: renderRingtone(rate), seconds: 3.22, peak: 0.34, at: [0.52, 0.84], note: 1046.5, not: 880 },
    {
      samples: renderRingtone(rate, { short: true }),
      seconds: 2.37,
      peak: 0.34,
      at: [0.18, 0.5],
      note: 659.3,
      not: 784,
    },
    {
      samples: renderNotificationSound("sent", rate),
      seconds: 0.3,
      peak: 0.34,
      at: [0, 0.07],
      note: 743,
      not: 1500,
    },
    {
      samples: renderNotificationSound("received", rate),
      seconds: 0.8,
      peak: 0.34,
      at: [0.2, 0.6],
      note: 1108.7,
      not: 987,
    },
    { samples: renderJoinChime(rate), seconds: 0.23, peak: 0.35, at: [0.1, 0.2], note: 1174.7, not: 880 },
  ] as const;
  for (const { samples, seconds, peak, at, note, not } of cases) {
    expect(samples.length / rate).toBeCloseTo(seconds, 3);
    expect(samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)).toBeCloseTo(peak, 2);
    expect(strength(samples, note, at)).toBeGreaterThan(3 * strength(samples, not, at));
  }
});

const Switches = () => {
  const [isOn, setOn] = useSoundPreference();
  const [isSendOn] = useSendSoundPreference();
  return <button type="button" onClick={() => setOn(!isOn)}>{`${isOn} ${isSendOn}`}</button>;
};

test("a switch shows the same in the whole tab and follows other tabs", async () => {
  const { host } = await showOnTestPage(
    <>
      <Switches />
      <Switches />
    </>,
  );
  await act(() => host.querySelector("button")?.click());
  expect(host.textContent).toBe("false truefalse true");
  localStorage.setItem("qlo:notifications:sound-enabled", "0");
  localStorage.setItem("qlo:notifications:send-sound-enabled", "false");
  await act(() =>
    window.dispatchEvent(new StorageEvent("storage", { key: "qlo:notifications:send-sound-enabled" })),
  );
  expect(host.textContent).toBe("true falsetrue false");
});
