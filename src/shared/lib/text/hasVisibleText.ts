const INVISIBLE = /[\p{Default_Ignorable_Code_Point}\p{Bidi_Control}]/gu;

/** Whether anything would be seen: spaces, zero-width signs and direction marks alone don't count. */
export const hasVisibleText = (text: string) => text.replace(INVISIBLE, "").trim() !== "";
