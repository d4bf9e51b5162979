import { History } from "lucide-react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { currentLanguage } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ON_PICTURE_CLASS } from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { FLOATING_CHIP_CLASS } from "./floatingChip";
import type { DateChip } from "./useDateChip";

const IN_NUMBERS = { day: "2-digit", month: "2-digit", year: "numeric" } as const;
/** English is read all over the world, and 02/01 is a day of January or of February there. */
const WITH_MONTH = { day: "numeric", month: "short", year: "numeric" } as const;

const dayTexts = new Map<string, string>();

/** To format a date costs more than the row that it stands in. */
function formatDay(time: number): string {
  const language = currentLanguage();
  const day = `${language} ${new Date(time).toDateString()}`;
  const text = dayTexts.get(day) ?? formatDate(time, language === "en" ? WITH_MONTH : IN_NUMBERS);
  dayTexts.set(day, text);
  return text;
}

// The first one takes most of a frame, and would be needed in the middle of a scroll.
globalThis.requestIdleCallback?.(() => formatDay(0));

function SeparatorRow({ isUnread = false, children }: { isUnread?: boolean; children: ReactNode }) {
  const line = (
    <span
      className={mergeClassNames(
        "h-px flex-1 in-[[data-chat-background]]:hidden",
        isUnread ? "bg-(--primary)/35" : "bg-border",
      )}
    />
  );
  return (
    <div
      className={mergeClassNames(
        "my-4 flex w-full select-none items-center justify-center gap-3 text-xs",
        isUnread ? "font-medium text-primary" : "text-muted-foreground",
      )}
    >
      {line}
      <span className={`${ON_PICTURE_CLASS} in-[[data-chat-background]]:py-1`}>{children}</span>
      {line}
    </div>
  );
}

export const DayHeaderRow = ({ timestamp }: { timestamp: number }) => {
  useI18n();
  return <SeparatorRow>{formatDay(timestamp)}</SeparatorRow>;
};

/** Built the same way without a day: a row that passes its day on to an older one keeps its state and its players. */
export const withDayHeader = (dayHeaderTs: number | undefined, row: ReactNode) => (
  <>
    {dayHeaderTs !== undefined && <DayHeaderRow timestamp={dayHeaderTs} />}
    {row}
  </>
);

export const UnreadSeparatorRow = () => (
  <SeparatorRow isUnread>{useI18n().t("Непрочитанные сообщения")}</SeparatorRow>
);

export function HiddenHistoryNote() {
  const { t } = useI18n();
  return (
    <p className="mx-auto my-2 flex w-fit select-none items-center gap-1.5 rounded-full px-3 py-1 text-center text-muted-foreground text-xs in-[[data-chat-background]]:border in-[[data-chat-background]]:bg-card">
      <History aria-hidden className="size-3.5" />
      {t("Переписка до вашего приглашения скрыта")}
    </p>
  );
}

/** The day of what is in view, while one scrolls. */
export function FloatingDateChip({ chip, isCovered }: { chip: DateChip; isCovered: boolean }) {
  useI18n();
  const { day, isShown } = useStore(chip.shown);
  if (day === null) return null;
  return (
    <span
      aria-hidden
      className={mergeClassNames(
        FLOATING_CHIP_CLASS,
        "transition-opacity duration-250 ease-out motion-reduce:transition-none",
        (!isShown || isCovered) && "opacity-0",
      )}
    >
      {formatDay(day)}
    </span>
  );
}
