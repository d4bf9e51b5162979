import type { ComponentProps } from "react";

/** The mark of a stream: one wave across the box. */
export function StreamGlyph(props: ComponentProps<"svg">) {
  return (
    <svg viewBox="0 0 24 24" width="24" height="24" fill="#9fb4ab" aria-hidden="true" {...props}>
      <path d="M1.500 14.500C4 8.500 8 7 12 10.500s6.500 2.500 9.300-2.300a.7.7 0 0 1 1.200.1v3.400C20 17 15.500 18 11.500 14.700S5 12.300 2.700 16a.7.7 0 0 1-1.200-.1Z" />
    </svg>
  );
}
