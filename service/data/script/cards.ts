import type { Json } from "../records.ts";

/** The card after somebody has chosen something on it. */
export function answeredCard(card: Json, chosen: string): Json {
  const blocks = (Array.isArray(card.blocks) ? card.blocks : []).map((block: Json) => {
    if (!Array.isArray(block.items) || !["list", "poll"].includes(String(block.t))) return block;
    const isHere = block.items.some((item: Json) => item.id === chosen);
    if (!isHere) return block;
    return { ...block, items: block.items.map((item: Json) => ({ ...item, selected: item.id === chosen })) };
  });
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
