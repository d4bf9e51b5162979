/** The buttons above the details; the list passes under them. */
export const DETAILS_BUTTON_CLASS =
  "flex size-9 items-center justify-center rounded-full bg-card text-muted-foreground outline-none transition-colors duration-hover hover:bg-[color-mix(in_srgb,var(--card),var(--foreground)_6%)] focus-visible:focus-ring max-md:size-touch [&_svg]:size-[18px]";
