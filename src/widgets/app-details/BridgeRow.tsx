import { ArrowLeftRight, ChevronRight } from "lucide-react";
import { Link } from "react-router";
import { closeAppDialog } from "@/features/apps/dialogRequest";
import { bridgePath } from "@/shared/lib/routes/paths";

export const BridgeRow = ({ id, name }: { id: string; name: string }) => (
  <Link
    to={bridgePath(id)}
    onClick={closeAppDialog}
    className="-mx-2 flex min-h-11 items-center gap-2.5 rounded-lg px-2 font-medium outline-none hover:bg-accent focus-visible:focus-ring"
  >
    <ArrowLeftRight aria-hidden className="size-4 text-muted-foreground" />
    <span className="min-w-0 flex-1 truncate">{name || id}</span>
    <ChevronRight aria-hidden className="size-4 text-faint-foreground rtl:rotate-180" />
  </Link>
);
