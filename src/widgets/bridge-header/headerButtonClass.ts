import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";

/** On phones the header's buttons have no ground, but room for a finger. */
export const HEADER_BUTTON_CLASS = `${CHAT_HEADER_ROUND_BUTTON_CLASS} [&_svg]:size-[18px] max-md:size-touch max-md:border-0 max-md:bg-transparent max-md:[&_svg]:size-5 dark:max-md:bg-transparent`;
