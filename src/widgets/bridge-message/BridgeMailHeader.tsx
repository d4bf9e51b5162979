import { ChevronDown } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { MailAddress, MailHeader } from "@/entities/messages/outsideContent";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const MAIL_DATE = {
  day: "numeric",
  month: "short",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
} as const;

const formatAddress = ({ name, address }: MailAddress) => (name ? `${name} <${address}>` : address);
const formatAddresses = (addresses: MailAddress[]) => addresses.map(formatAddress).join(", ");

/** Who has sent a letter to whom, and when. */
export function BridgeMailHeader({ mail }: { mail: MailHeader }) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const { from, to, cc, bcc, replyTo, sentAt } = mail;
  const hasMore = cc.length > 0 || bcc.length > 0 || replyTo.length > 0;
  if (!from && to.length === 0 && !sentAt && !hasMore) return null;
  return (
    <div className="flex items-end gap-x-3 max-md:flex-col max-md:items-start">
      <dl className="grid min-w-0 flex-1 select-text grid-cols-[auto_1fr] items-baseline gap-x-3 gap-y-0.5 text-ui">
        {from && (
          <Row label={t("От")}>
            <span className="font-semibold text-sm">{from.name ?? from.address}</span>
            {from.name && <span className="text-muted-foreground"> &lt;{from.address}&gt;</span>}
          </Row>
        )}
        <Row label={t("Кому")}>{formatAddresses(to)}</Row>
        {isOpen && (
          <>
            <Row label={t("Копия")}>{formatAddresses(cc)}</Row>
            <Row label={t("Скрытая копия")}>{formatAddresses(bcc)}</Row>
            <Row label={t("Ответить")}>{formatAddresses(replyTo)}</Row>
          </>
        )}
        {sentAt && <Row label={t("Отправлено")}>{formatDate(sentAt, MAIL_DATE)}</Row>}
      </dl>
      {hasMore && (
        <button
          type="button"
          aria-expanded={isOpen}
          className="-my-1 flex h-7 items-center gap-1 rounded-md px-2 font-medium text-primary text-xs outline-none hover:bg-accent focus-visible:focus-ring max-md:-ml-2 max-md:h-11"
          onClick={() => setOpen(!isOpen)}
        >
          {isOpen ? t("Свернуть") : t("Подробнее")}
          <ChevronDown aria-hidden className={mergeClassNames("size-3.5", isOpen && "rotate-180")} />
        </button>
      )}
    </div>
  );
}

const Row = ({ label, children }: { label: string; children: ReactNode }) =>
  children && (
    <>
      <dt className="text-muted-foreground">{label}</dt>
      <dd className="wrap-anywhere min-w-0">{children}</dd>
    </>
  );
