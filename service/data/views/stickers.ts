import type { Json, Sticker, StickerPack } from "../records.ts";
import type { World } from "../world.ts";

export const stickerView = ({ mediaUrl }: World, sticker: Sticker): Json => ({
  id: sticker.id,
  pack_id: sticker.packId,
  emojis: sticker.emojis,
  format: sticker.format,
  width: sticker.size,
  height: sticker.size,
  url: `${mediaUrl}/stickers/${sticker.id}.${sticker.format.toLowerCase()}`,
  preview_url: null,
});

export function packView(world: World, pack: StickerPack, userId: string): Json {
  const [cover] = pack.stickers;
  const isAuthor = pack.authorId === userId;
  return {
    id: pack.id,
    short_name: pack.shortName,
    title: pack.title,
    author: { id: pack.authorId, type: "USER" },
    stickers_count: pack.stickers.length,
    cover: cover ? stickerView(world, cover) : null,
    is_installed: world.installedPacks.get(userId)?.includes(pack.id) ?? false,
    is_author: isAuthor,
    is_blocked: pack.isBlocked,
    review: isAuthor ? pack.review : null,
    published_date: pack.publishedAt,
    updated_date: pack.updatedAt,
  };
}
