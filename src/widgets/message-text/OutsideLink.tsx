import type { ReactNode } from "react";

export const LINK_CLASS =
  "rounded-xs text-primary underline [unicode-bidi:isolate] decoration-1 underline-offset-2 outline-none hover:decoration-2 focus-visible:focus-ring";

interface OutsideLinkProps {
  /** Empty when the address may not be opened: then only the text is left. */
  href: string | undefined;
  title?: string;
  children: ReactNode;
}

export function OutsideLink({ href, title, children }: OutsideLinkProps) {
  if (!href) return <span title={title}>{children}</span>;
  return (
    <a href={href} title={title} target="_blank" rel="noopener noreferrer" className={LINK_CLASS}>
      {children}
    </a>
  );
}
