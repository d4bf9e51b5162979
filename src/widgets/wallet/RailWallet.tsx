import { BalancePill } from "./BalancePill";
import { PlanBadge, PlanGlow } from "./PlanBadge";

/** Around the viewer's picture at the head of the rail, and below it. */
export default function RailWallet() {
  return (
    <>
      <div className="pointer-events-none absolute inset-x-0 top-0 flex h-header items-center justify-center">
        <PlanGlow className="-top-4 -z-10 size-22" />
        <span className="relative size-9">
          <PlanBadge />
        </span>
      </div>
      <BalancePill variant="rail" />
    </>
  );
}
