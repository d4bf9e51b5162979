/** What stands in "oʻzbek" for its sign, depending on the keyboard and on whoever wrote the name. */
const APOSTROPHES = /[`´ʹʻʼʽˈ‘’‛′＇]/g;

/** A text as it is compared when something is sought. Each letter keeps its place, so what was found can be marked. */
export const foldText = (text: string) =>
  text
    // Its small form has two signs.
    .replaceAll("İ", "I")
    .toLocaleLowerCase("ru")
    .replaceAll("ё", "е")
    .replace(APOSTROPHES, "'");
