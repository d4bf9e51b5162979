import { drawMovingPicture } from "../data/movingPicture.ts";
import type { Attachment } from "../data/records.ts";
import { drawScenery } from "../data/scenery.ts";
import { findThread } from "../data/spaces.ts";
import type { World } from "../data/world.ts";
import { Answer, type Call, Refusal, type Route, route } from "../server/route.ts";
import { signAddress } from "../server/signedAddress.ts";
import { fileAnswer } from "./attachments.ts";
import { messageOf } from "./messages.ts";
import { threadOf, threadRoutes } from "./pathTargets.ts";
import { attachmentIn } from "./threads.ts";

const file = ({ content }: Pick<Attachment, "content">) =>
  new Answer(content.bytes(), { raw: true, headers: { "content-type": content.contentType } });

const namedThread = ({ world, params }: Call) => {
  const thread = findThread(world, params.thread ?? "");
  if (!thread) throw new Refusal(404, "THREAD_NOT_FOUND");
  return thread;
};

function pageImageUrl(call: Call): unknown {
  const thread = threadOf(call);
  const message = messageOf(call, thread);
  const page = message.extras.web_page as { image?: { width: number; height: number } } | null | undefined;
  if (!page?.image) throw new Refusal(404, "ATTACHMENT_NOT_FOUND");
  const { width, height } = page.image;
  return signAddress(call.world, `/page-images/${message.sequence}/${width}x${height}`);
}

function pageImage({ params }: Call): unknown {
  const [width = 0, height = 0] = (params.size ?? "").split("x").map(Number);
  return file({ content: drawScenery(Number(params.number), width, height) });
}

function sticker({ world, params }: Call): unknown {
  const id = params.file?.replace(/\.\w+$/, "");
  const stickers = [...world.stickerPacks.values()].flatMap((pack) => pack.stickers);
  const found = stickers.find((other) => other.id === id);
  if (!found) throw new Refusal(404, "STICKER_NOT_FOUND");
  return file(found);
}

// --- the GIF host ---

const GIFS = [
  "Закат над полем",
  "Утро в горах",
  "Тихая ночь",
  "Хорошего дня",
  "Пора домой",
  "Кофе-пауза",

  "Отпуск близко",
  "Всё получится",
  "С добрым утром",
  "До завтра",
  "Жду выходных",
  "Медленный понедельник",
];
const drawn = new Map<string, Buffer>();

function gif({ params }: Call): unknown {
  const number = Number(params.file?.match(/\d+/)?.[0] ?? 1);
  const isSmall = params.file?.includes("small");
  const key = `${number} ${isSmall}`;
  const bytes = drawn.get(key) ?? drawMovingPicture(number, isSmall ? 200 : 400, isSmall ? 125 : 250);
  drawn.set(key, bytes);
  return new Answer(bytes, { raw: true, headers: { "content-type": "image/gif" } });
}

function gifView({ mediaUrl }: World, title: string, number: number) {
  const [large, small] = [`${mediaUrl}/gifs/${number}.gif`, `${mediaUrl}/gifs/${number}-small.gif`];
  return {
    id: `gif-${number}`,
    title,
    images: {
      original: { url: large, width: "400", height: "250" },
      fixed_width: { url: small },
      downsized: { url: large },
    },
  };
}

function listGifs({ world, query }: Call): unknown {
  const wanted = query.get("q")?.trim().toLowerCase() ?? "";
  const offset = Number(query.get("offset")) || 0;
  const limit = Number(query.get("limit")) || 30;
  const found = GIFS.map((title, index) => ({ title, number: index + 1 })).filter(({ title }) =>
    title.toLowerCase().includes(wanted),
  );
  const page = found.slice(offset, offset + limit);
  const data = page.map(({ title, number }) => gifView(world, title, number));
  const headers = { "content-type": "application/json; charset=utf-8" };
  return new Answer(JSON.stringify({ data }), { raw: true, headers });
}

const media = { api: "media", open: true } as const;
const signed = { api: "media", signed: true } as const;

export const signedFileRoutes: Route[] = [
  ...threadRoutes("GET", "/attachments/:attachment/url", (call) => {
    const thread = threadOf(call);
    const { id } = attachmentIn(call.world, thread, call.params.attachment);
    return signAddress(call.world, `/attachments/${thread.id}/${id}`);
  }),
  ...threadRoutes("GET", "/messages/:message/web_page/image/url", pageImageUrl),
  route(
    "GET",
    "/attachments/:thread/:attachment",
    (call) => fileAnswer(attachmentIn(call.world, namedThread(call), call.params.attachment)),
    signed,
  ),
  route("GET", "/page-images/:number/:size", pageImage, signed),
  route("GET", "/stickers/:file", sticker, media),
  route("GET", "/gifs/:file", gif, media),
  route("GET", "/v1/gifs/search", listGifs, media),
  route("GET", "/v1/gifs/trending", listGifs, media),
];
