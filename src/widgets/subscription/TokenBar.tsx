import { TranslatedRichText } from "@/shared/lib/i18n/TranslatedRichText";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { type MoneyValue, moneyToNumber } from "@/shared/lib/money/money";
import { SegmentBar } from "@/shared/ui/SegmentBar";

/** What is left of the tokens of a term; more than all of them when an earlier one had some left. */
export function TokenBar({ left, total }: { left: MoneyValue; total: number }) {
  const count = moneyToNumber(left);
  return (
    <div>
      <SegmentBar
        segments={[
          { key: "left", weight: Math.max(0, count), tone: "bg-primary" },
          { key: "spent", weight: Math.max(0, total - count), tone: "bg-muted" },
        ]}
      />
      <p className="mt-2 text-ui">
        <TranslatedRichText
          text={
            count > total
              ? "Осталось <left/> токенов: <total/> по плану и остаток прошлого срока"
              : "Осталось <left/> из <total/> токенов"
          }
          elements={{
            left: <b className="font-semibold">{formatGroupedInteger(Math.floor(count))}</b>,
            total: formatGroupedInteger(total),
          }}
        />
      </p>
    </div>
  );
}
