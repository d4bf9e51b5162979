/** One column of cards. Below them is room for the bar that saves. */
export const FORM_CLASS = "mx-auto flex w-full max-w-[720px] flex-col gap-3 pb-28";
