/** Russian texts are their own keys; only plural forms and dotted keys need an entry. */
export const RU_DICTIONARY: Record<string, string> = {};
