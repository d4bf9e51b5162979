import { requireNoBlock } from "../data/rights.ts";
import {
  beginUpload,
  completeUpload,
  findUpload,
  receivePart,
  requireOpen,
  type Upload,
  uploadView,
} from "../data/uploads.ts";
import { Answer, type Call, Refusal, type Route, route } from "../server/route.ts";
import { signAddress } from "../server/signedAddress.ts";
import { idOf, textOf } from "./input.ts";
import { threadOf, threadRoutes } from "./pathTargets.ts";

const MOST_ADDRESSES = 100;

const uploadOf = (call: Call): Upload =>
  findUpload(call.world, threadOf(call), call.userId, idOf(call.params.upload));

function begin(call: Call): unknown {
  const { world, userId, body } = call;
  const thread = threadOf(call);
  requireNoBlock(world, thread, userId);
  const fileName = textOf(body.filename)?.trim();
  if (!fileName) throw new Refusal(400, "FILENAME_REQUIRED");
  const type = body.type === "MEDIA" ? "MEDIA" : "FILE";
  return uploadView(beginUpload(world, userId, thread, { fileName, size: Number(body.size), type }));
}

function addressParts(call: Call): unknown {
  const { world, body } = call;
  const upload = uploadOf(call);
  requireOpen(world, upload);
  const numbers = Array.isArray(body.part_numbers) ? body.part_numbers.map(Number) : [];
  if (numbers.length === 0 || numbers.length > MOST_ADDRESSES) throw new Refusal(400, "INVALID_PART_NUMBERS");
  return {
    parts: numbers.map((number) => ({
      part_number: number,
      ...signAddress(world, `/uploads/${upload.id}/${number}`),
    })),
  };
}

function receive({ world, params, bytes }: Call): unknown {
  const upload = world.uploads.get(params.upload ?? "");
  if (!upload) throw new Refusal(404, "UPLOAD_NOT_FOUND");
  receivePart(world, upload, Number(params.part), bytes);
  return new Answer("", { raw: true, headers: { etag: `"${upload.id}-${params.part}"` } });
}

const uploads = { feature: "uploads" } as const;

export const uploadRoutes: Route[] = [
  ...threadRoutes("POST", "/uploads", begin, uploads),
  ...threadRoutes("GET", "/uploads/:upload", (call) => uploadView(uploadOf(call)), uploads),
  ...threadRoutes("POST", "/uploads/:upload/parts", addressParts, uploads),
  ...threadRoutes(
    "POST",
    "/uploads/:upload/complete",
    (call) => {
      const upload = uploadOf(call);
      completeUpload(call.world, upload);
      return uploadView(upload);
    },
    uploads,
  ),
  ...threadRoutes(
    "DELETE",
    "/uploads/:upload",
    (call) => {
      const upload = uploadOf(call);
      if (upload.state === "ATTACHED") throw new Refusal(400, "UPLOAD_ALREADY_ATTACHED");
      upload.state = "ABORTED";
      upload.parts.clear();
      return uploadView(upload);
    },
    uploads,
  ),
  route("PUT", "/uploads/:upload/:part", receive, { api: "media", signed: true }),
];
