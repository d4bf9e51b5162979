import type { LucideIcon } from "lucide-react";
import { formatBadgeCount } from "@/shared/lib/format/badge";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Tabs, TabsList, TabsTrigger } from "@/shared/ui/Tabs";

interface AttachmentTypeTabsProps<Value extends string> {
  items: readonly { value: Value; label: string; icon: LucideIcon; count?: number }[];
  value: Value;
  onChange: (value: Value) => void;
  ariaLabel?: string;
  variant?: "underline" | "segmented";
}

/** Chooses which kind of attachments a list shows. */
export function AttachmentTypeTabs<Value extends string>({
  items,
  value,
  onChange,
  ariaLabel,
  variant = "underline",
}: AttachmentTypeTabsProps<Value>) {
  const { t } = useI18n();
  const isSegmented = variant === "segmented";
  return (
    <Tabs value={value} onValueChange={onChange}>
      <TabsList
        aria-label={ariaLabel ?? t("Типы вложений")}
        className={mergeClassNames(
          "flex w-full group-data-[orientation=horizontal]/tabs:h-auto",
          !isSegmented && "rounded-none border-b bg-transparent p-0",
        )}
      >
        {items.map(({ value: itemValue, label, icon: Icon, count = 0 }) => (
          <TabsTrigger
            key={itemValue}
            value={itemValue}
            aria-label={count > 0 ? `${label}, ${count}` : label}
            title={label}
            className={mergeClassNames(
              "min-w-0 flex-1",
              isSegmented
                ? "h-8 px-1 max-md:h-10"
                : "h-9 rounded-none border-transparent border-b-2 px-1 data-active:border-primary data-active:bg-transparent data-active:shadow-none max-md:h-touch dark:data-active:bg-transparent",
            )}
          >
            <Icon aria-hidden className="size-[18px]" />
            {count > 0 && <span className="font-semibold text-tiny">{formatBadgeCount(count)}</span>}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
