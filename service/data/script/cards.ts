/*
 * Holds two ready-made cards and works out how a card looks after a choice. The given card is not
 * changed: a new one is returned, with the blocks that did not change shared between both.
 */
import type { Json } from "../records.ts";

/** The card after somebody has chosen something on it. */
export function answeredCard(card: Json, chosen: string): Json {
  const blocks = (Array.isArray(card.blocks) ? card.blocks : []).map((block: Json) => {
    // Only lists and polls carry a selection. Choosing "pasta" on the sample card marks it,
    // unmarks soup and pie, and raises `rev` from 1 to 2. Choosing "later" sits in an actions
    // block, so the selection stays as it was and only `rev` rises.
    if (!Array.isArray(block.items) || !["list", "poll"].includes(String(block.t))) return block;
    const isHere = block.items.some((item: Json) => item.id === chosen);
    if (!isHere) return block;
    return { ...block, items: block.items.map((item: Json) => ({ ...item, selected: item.id === chosen })) };
  });
  // A card without `rev` counts as 0 and comes back as 1.
  return { ...card, blocks, rev: Number(card.rev ?? 0) + 1 };
}

export const SAMPLE_CARD: Json = {
  v: 1,
  app: { name: "Меню дня" },
  rev: 1,
  blocks: [
    { t: "header", text: "Что берём на обед?", icon: "heart" },
    {
      t: "list",
      items: [
        { id: "soup", title: "Борщ", subtitle: "С чесночной булочкой", trailing: "180 ₽" },
        { id: "pasta", title: "Паста", subtitle: "С грибами", trailing: "240 ₽" },
        { id: "pie", title: "Только пирог", trailing: "120 ₽" },
      ],
    },
    { t: "actions", items: [{ id: "later", title: "Решу позже", style: "plain" }] },
  ],
};

/** Only to look at: nobody but a bot answers what is pressed on a card. */
export const SHOWCASE_CARD: Json = {
  v: 1,
  app: { name: "Витрина" },
  blocks: [
    { t: "header", text: "Завтра на витрине", icon: "heart" },
    {
      t: "kv",
      rows: [
        ["Вишнёвый пирог", "12 штук"],
        ["Булочки с корицей", "40 штук"],
        ["Ржаной хлеб", "25 штук"],
      ],
    },
    { t: "progress", value: 0.6, text: "Нарисовано больше половины" },
  ],
};
