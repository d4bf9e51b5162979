import { act } from "react";
import { afterEach, expect, test } from "vitest";
import { preferredDevices } from "@/shared/lib/media-devices/preferredDevices";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useOwnPreview } from "./useOwnPreview";

afterEach(() => void Reflect.deleteProperty(navigator, "mediaDevices"));

function Preview() {
  const { stream, toggleCamera } = useOwnPreview();
  return (
    <button type="button" onClick={toggleCamera}>
      {stream?.id ?? "off"}
    </button>
  );
}

test("a camera that answers late takes no other's place, and doesn't come on again", async () => {
  const lit = new Set<string>();
  const answers = new Map<string, () => void>();
  const getUserMedia = ({ video }: { video: { deviceId: { exact: string } } }) =>
    new Promise((resolve) => {
      const id = video.deviceId.exact;
      answers.set(id, () => {
        lit.add(id);
        resolve({ id, getTracks: () => [{ stop: () => lit.delete(id) }] });
      });
    });
  Object.defineProperty(navigator, "mediaDevices", { value: { getUserMedia }, configurable: true });
  const choose = (id: string) => act(() => preferredDevices.set("videoinput", id));
  const answer = (id: string) => act(async () => answers.get(id)?.());

  preferredDevices.set("videoinput", "front");
  const { host } = await showOnTestPage(<Preview />);
  const press = () => act(() => host.querySelector("button")?.click());
  await press();
  await answer("front");
  await choose("slow");
  await choose("quick");
  await answer("quick");
  await answer("slow");
  expect([host.textContent, ...lit]).toEqual(["quick", "quick"]);
  await choose("slow");
  await press();
  await answer("slow");
  expect([host.textContent, ...lit]).toEqual(["off"]);
});
