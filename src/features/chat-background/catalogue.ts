/** The ready-made backgrounds, in the order in which they are offered. Their names are translated when shown. */
export const CHAT_BACKGROUND_CATALOGUE = [
  { id: "aurora", nameKey: "Сияние" },
  { id: "sunset", nameKey: "Закат" },
  { id: "mesh", nameKey: "Акварель" },
  { id: "carbon", nameKey: "Карбон" },
  { id: "bubbles", nameKey: "Пузыри" },
  { id: "space", nameKey: "Космос" },
  { id: "snow", nameKey: "Снегопад" },
  { id: "garland", nameKey: "Гирлянда" },
  { id: "winter", nameKey: "Зимняя тишина" },
  { id: "autumn", nameKey: "Янтарная долина" },
  { id: "moonlight", nameKey: "Лунное озеро" },
] as const;

export type ChatBackgroundPresetId = (typeof CHAT_BACKGROUND_CATALOGUE)[number]["id"];

/** These are drawn from a package that is loaded when one is first shown, the others by the client itself. */
export const PACKAGE_PRESET_IDS = ["snow", "garland", "winter", "autumn", "moonlight"] as const;
export type PackagePresetId = (typeof PACKAGE_PRESET_IDS)[number];

export const findChatBackgroundPreset = (id: unknown) =>
  CHAT_BACKGROUND_CATALOGUE.find((preset) => preset.id === id);

export const isPackagePresetId = (id: string): id is PackagePresetId =>
  PACKAGE_PRESET_IDS.some((known) => known === id);
