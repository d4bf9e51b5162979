/*
 * Fills the demo world with sticker packs and installs some of them for two people. The plans
 * point by index into a table of drawings, and seedStickers turns them into packs with seeded ids,
 * so a pack's id can be worked out again from its key when the installed ones are listed. Authors
 * must be in the world by then, as an unknown key throws.
 */
import type { StickerPack } from "../records.ts";
import { sample } from "../samples.ts";
import { DAY, type Seeding } from "./seeding.ts";

/**
 * Packs refer to these by position, so a new drawing belongs at the end: one put in the middle
 * would change the pictures of the packs below. The name is also the sample's file name.
 */
const DRAWN: [name: string, emojis: string[]][] = [
  ["smile", ["🙂", "😊"]],
  ["laugh", ["😂", "😄"]],
  ["love", ["😍", "🥰"]],
  ["sleep", ["😴"]],
  ["cry", ["😢", "😭"]],
  ["cool", ["😎"]],
  ["think", ["🤔"]],
  ["party", ["🥳", "🎉"]],
  ["angry", ["😡"]],
  ["wow", ["😮", "😱"]],
  ["thumb", ["👍"]],
  ["heart", ["❤️"]],
];

interface PackPlan {
  key: string;
  title: string;
  drawn: number[];
  author: string;
  isInstalled?: boolean;
  isBlocked?: boolean;
  /**
   * When set, the pack has a review and no publishing date.
   */
  review?: string;
}

const PACKS: PackPlan[] = [
  {
    key: "bun",
    title: "Булочка Соня",
    drawn: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11],
    author: "emma",
    isInstalled: true,
  },
  { key: "morning", title: "Доброе утро", drawn: [3, 0, 5, 10], author: "kira", isInstalled: true },
  { key: "moods", title: "Настроение дня", drawn: [8, 4, 9, 6, 1], author: "yulia" },
  { key: "feast", title: "Праздник в пекарне", drawn: [7, 2, 11, 1], author: "emma" },
  { key: "forbidden", title: "Сердитые булки", drawn: [8, 9], author: "yakov", isBlocked: true },
  { key: "own-draft", title: "Мои наброски", drawn: [6, 0], author: "owner", review: "DRAFT" },
  { key: "own-review", title: "Рабочие будни", drawn: [5, 3, 10], author: "owner", review: "ON_REVIEW" },
  { key: "own-rejected", title: "Без названия", drawn: [4], author: "owner", review: "REJECTED" },
  { key: "own-blocked", title: "Чужой персонаж", drawn: [8], author: "owner", review: "BLOCKED" },
];

/**
 * A status missing here, such as DRAFT, gets null for its reason.
 */
const REASONS: Record<string, string> = {
  REJECTED: "Дайте паку название, по которому его найдут.",
  BLOCKED: "Рисунки похожи на чужие.",
};

export function seedStickers(seeding: Seeding): void {
  const { now, world } = seeding;
  for (const plan of PACKS) {
    const id = seeding.id(`pack ${plan.key}`);
    // The short name swaps the first hyphen: "own-draft" becomes "own_draft". A plan that is
    // silent about `isBlocked` is blocked when its review is BLOCKED, as with "own-blocked".
    const pack: StickerPack = {
      id,
      shortName: plan.key.replace("-", "_"),
      title: plan.title,
      authorId: seeding.person(plan.author),
      stickers: plan.drawn.flatMap((index) => {
        const [name, emojis] = DRAWN[index] ?? [];
        // An index outside the table adds no sticker.
        if (!name || !emojis) return [];
        const content = sample(`stickers/${name}.webp`);
        return [
          {
            id: seeding.id(`sticker ${plan.key} ${name}`),
            packId: id,
            emojis,
            format: "WEBP",
            size: 256,
            content,
          },
        ];
      }),
      isBlocked: plan.isBlocked ?? plan.review === "BLOCKED",
      review: plan.review ? { status: plan.review, reason: REASONS[plan.review] ?? null, number: 1 } : null,
      publishedAt: plan.review ? null : now - 80 * DAY,
      updatedAt: now - 20 * DAY,
    };
    // The drawings come out as WEBP, so the one WEBM sticker is added by hand.
    if (plan.key === "morning") {
      pack.stickers.push({
        id: seeding.id("sticker morning jump"),
        packId: id,
        emojis: ["🤸"],
        format: "WEBM",
        size: 256,
        content: sample("sticker.webm"),
      });
    }
    world.stickerPacks.set(id, pack);
    world.keys.set(`${plan.key}-pack`, { type: "sticker_pack", id, path: `/sticker-packs/${id}` });
  }
  // Gives "bun" and "morning", in the order of the plans.
  const installed = PACKS.filter(({ isInstalled }) => isInstalled).map(({ key }) =>
    seeding.id(`pack ${key}`),
  );
  world.installedPacks.set(seeding.person("owner"), installed);
  world.installedPacks.set(seeding.person("kira"), installed);
}
