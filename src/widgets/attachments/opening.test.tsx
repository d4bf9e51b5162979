import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { MessageAttachment } from "@/entities/attachments/records";
import { type AttachmentSource, AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { ApiError } from "@/shared/lib/http/ApiError";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { AttachmentFileChip } from "./AttachmentFileChip";

let happened: string[];
beforeEach(() => {
  happened = [];
  vi.spyOn(window, "open").mockImplementation((url) => {
    happened.push(`tab ${url}`);
    return null;
  });
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    happened.push(`save ${this.href} as ${this.download}`);
  });
  vi.spyOn(URL, "createObjectURL").mockImplementation(
    (file) => `blob:${file instanceof File ? file.name : "file"}`,
  );
  for (const kind of ["error", "info"] as const) {
    vi.spyOn(appToast, kind).mockImplementation((text) => {
      happened.push(text);
    });
  }
  for (const kind of ["error", "warn"] as const) vi.spyOn(console, kind).mockImplementation(() => {});
});

const refuse = (status: number, errorCode: string) => async () => {
  throw new ApiError({ status, url: "/file", errorCode });
};
const signed = async () => ({ url: "https://files.example/1", expiresAt: Number.POSITIVE_INFINITY });
const bytes = async () => new Blob(["bytes"]);

async function press(file: Partial<MessageAttachment>, source: Partial<AttachmentSource> = {}) {
  const attachment: MessageAttachment = { id: "1", type: "file", name: "план", size: 2048, ...file };
  const { host } = await showOnTestPage(
    <AttachmentSourceProvider value={{ scope: "test", fetchBlob: bytes, ...source }}>
      <AttachmentFileChip teamId="team" threadId="thread" attachment={attachment} />
    </AttachmentSourceProvider>,
  );
  const button = host.querySelector("button");
  await act(async () => button?.click());
  return button;
}

test.each([
  [
    "is shown in a tab under its name when the browser can",
    { extension: "pdf" },
    { fetchUrl: signed },
    "tab blob:план.pdf",
  ],
  [
    "is saved from its address else",
    { extension: "zip" },
    { fetchUrl: signed },
    "save https://files.example/1 as план.zip",
  ],
  [
    "is saved from its address when it is too large to be shown",
    { extension: "pdf", size: 20_000_000 },
    { fetchUrl: signed },
    "save https://files.example/1 as план.pdf",
  ],
  [
    "is loaded where the service gives no addresses",
    { extension: "zip" },
    { fetchUrl: refuse(405, "METHOD_NOT_ALLOWED") },
    "save blob:file as план.zip",
  ],
  ["may have an address of its own", { url: "https://disk.example/1" }, {}, "tab https://disk.example/1"],
  [
    "that was deleted says so",
    { extension: "pdf" },
    { fetchBlob: refuse(404, "ATTACHMENT_NOT_FOUND") },
    "Файл удалён",
  ],
  [
    "that isn't ready can be tried later",
    { extension: "pdf" },
    { fetchBlob: refuse(409, "ATTACHMENT_NOT_READY") },
    "Файл ещё готовится — попробуйте чуть позже",
  ],
  [
    "that can't be loaded says so",
    { extension: "pdf" },
    { fetchBlob: refuse(500, "OOPS") },
    "Не удалось скачать файл",
  ],
])("a file %s", async (_, file, source, outcome) => {
  const button = await press(file, source);
  expect(happened).toEqual([outcome]);
  expect(button?.disabled).toBe(false);
});

test("an address that could run a script is never opened", async () => {
  await press({ url: "data:text/html,<script>alert(1)</script>" });
  expect(happened).toEqual([]);
});

test("a file shows how much of it has come, and a second press starts nothing", async () => {
  let report: ((received: number, total: number | null) => void) | undefined;
  const fetchBlob = vi.fn<AttachmentSource["fetchBlob"]>((_, { onProgress }) => {
    report = onProgress;
    return new Promise(() => {});
  });
  const button = await press({ extension: "pdf", size: 1000 }, { fetchBlob });
  await act(async () => report?.(421, null));
  expect(button?.textContent).toBe("план.pdf42%");
  await act(async () => button?.click());
  expect(fetchBlob).toHaveBeenCalledOnce();
});

test.each([
  ["expired", { expiresAt: 1 }, "планСрок истёк"],
  ["lost", { uploadStatus: "FAILED" }, "планНедоступен"],
  ["in preparation", { uploadStatus: "UPLOADING" }, "планГотовится…"],
] as const)("a file that is %s says so and can't be pressed", async (_, file, text) => {
  const button = await press(file);
  expect([button?.textContent, button?.disabled, happened]).toEqual([text, true, []]);
});
