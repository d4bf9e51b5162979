import { statusTint } from "@/entities/streams/statusTints";

/** Opaque: a status without a colour that can be read is grey. */
export const StatusDot = ({ color, className = "size-2" }: { color?: string | null; className?: string }) => (
  <span
    aria-hidden
    className={`shrink-0 rounded-full ${className}`}
    style={{ backgroundColor: statusTint(color, 1) }}
  />
);
