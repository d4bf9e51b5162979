import { threadView } from "../data/views/threads.ts";
import { Answer, type Call, Refusal, type Route } from "../server/route.ts";
import { idOf, threadOf, threadRoutes } from "./input.ts";

function show(call: Call): unknown {
  const { world, userId, params } = call;
  return threadView(world, threadOf(call), userId, idOf(params.stream) ?? undefined);
}

function download(call: Call): unknown {
  const thread = threadOf(call);
  const id = idOf(call.params.attachment) ?? "";
  const holders = [...thread.log.all, ...thread.documents];
  const attachment = holders.flatMap(({ attachments }) => attachments).find((file) => file.id === id);
  if (!attachment || attachment.uploadStatus === "FAILED") throw new Refusal(404, "ATTACHMENT_NOT_FOUND");
  if (attachment.uploadStatus === "UPLOADING") throw new Refusal(409, "ATTACHMENT_NOT_READY");
  if (attachment.expiresAt && attachment.expiresAt <= call.world.clock.now()) {
    throw new Refusal(410, "ATTACHMENT_EXPIRED");
  }
  const { content } = attachment;
  return new Answer(content.bytes(), { raw: true, headers: { "content-type": content.contentType } });
}

export const threadBasicRoutes: Route[] = [
  ...threadRoutes("GET", "", show),
  ...threadRoutes("GET", "/attachments/:attachment", download),
];
