import { act } from "react";
import type { toast } from "sonner";
import { expect, test, vi } from "vitest";
import { connectToaster } from "@/shared/lib/toast";
import { showOnTestPage } from "../showOnTestPage";
import { AvatarCropDialog } from "./AvatarCropDialog";

/** What the browser would load. */
function watchImages() {
  const images: { onload?: () => void; onerror?: () => void }[] = [];
  vi.stubGlobal(
    "Image",
    class {
      constructor() {
        images.push(this);
      }
    },
  );
  return images;
}

test("a file that only calls itself a picture is refused with a word", async () => {
  const error = vi.fn();
  connectToaster({ error } as unknown as typeof toast);
  const images = watchImages();
  const onCancel = vi.fn();
  const file = new File(["no picture"], "photo.png", { type: "image/png" });
  await showOnTestPage(<AvatarCropDialog file={file} onCancel={onCancel} onDone={vi.fn()} />);
  expect(onCancel).not.toHaveBeenCalled();
  await act(async () => images.at(-1)?.onerror?.());
  expect(onCancel).toHaveBeenCalledOnce();
  expect(error.mock.calls[0]?.[0]).toBe("Файл не читается — выберите другое изображение.");
});

test("a logo without a ground stands on white", async () => {
  const images = watchImages();
  const drawn: unknown[] = [];
  const context = {
    fillStyle: "",
    fillRect: () => drawn.push(context.fillStyle),
    drawImage: () => drawn.push("logo"),
  };
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(context as never);
  const file = new File(["logo"], "logo.png", { type: "image/png" });
  await showOnTestPage(<AvatarCropDialog file={file} onCancel={vi.fn()} onDone={vi.fn()} />);
  await act(async () => images.at(-1)?.onload?.());
  expect(drawn.slice(0, 2)).toEqual(["#ffffff", "logo"]);
});
