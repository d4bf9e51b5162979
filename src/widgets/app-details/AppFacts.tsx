import { Check, Copy, Hash } from "lucide-react";
import { useEffect, useState } from "react";
import type { CatalogApp } from "@/entities/apps/records";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BotFact } from "./BotFact";
import { DetailsSection } from "./DetailsSection";
import { formatDetailDate, formatDetailDateTime, shortenId } from "./detailTexts";

const COPIED_FLASH_MS = 1600;

interface Fact {
  label: string;
  /** Left out when there is none. */
  value: string | number | null | undefined;
  /** "id": both ends are shown, and the whole is copied. */
  copies?: "text" | "id";
}

interface AppFactsProps {
  tile: InstalledAppTile;
  offer: CatalogApp | undefined;
  host: string | null;
}

export function AppFacts({ tile, offer, host }: AppFactsProps) {
  const { t } = useI18n();
  const { copied, copy } = useCopiedFact();
  const { version, createdAt, bot, appGlobalId } = tile.app;
  const latest = offer?.latestVersion;
  const botName = bot?.name?.trim();

  const show = ({ label, value, copies }: Fact) =>
    value !== null &&
    value !== undefined && (
      <FactRow
        key={label}
        label={label}
        value={String(value)}
        isId={copies === "id"}
        isCopied={copied === label}
        onCopy={copies && (() => void copy(label, String(value)))}
      />
    );
  return (
    <DetailsSection icon={Hash} title={t("Сведения")}>
      {[
        { label: t("Версия"), value: version },
        { label: t("Версия в каталоге"), value: latest === version ? null : latest },
        { label: t("Хост"), value: host, copies: "text" as const },
        { label: t("Впервые запущено"), value: createdAt && formatDetailDateTime(createdAt) },
        { label: t("Опубликовано"), value: offer?.publishedAt && formatDetailDate(offer.publishedAt) },
        { label: t("Запустили"), value: offer?.installationsCount },
      ].map(show)}
      {bot && tile.canManage && <BotFact key={bot.id} bot={bot} />}
      {[
        {
          label: t("Цифровой пользователь"),
          value: botName || bot?.id,
          copies: botName ? ("text" as const) : ("id" as const),
        },
        { label: t("ID установки"), value: tile.id, copies: "id" as const },
        { label: t("ID каталога"), value: appGlobalId, copies: "id" as const },
      ].map(show)}
    </DetailsSection>
  );
}

/** What was copied last is marked for a moment. */
function useCopiedFact() {
  const [flash, setFlash] = useState<{ label: string } | null>(null);
  useEffect(() => {
    if (!flash) return;
    const timer = setTimeout(() => setFlash(null), COPIED_FLASH_MS);
    return () => clearTimeout(timer);
  }, [flash]);
  return {
    copied: flash?.label,
    async copy(label: string, value: string) {
      if (await copyTextToClipboard(value)) setFlash({ label });
    },
  };
}

interface FactRowProps {
  label: string;
  value: string;
  isId: boolean;
  isCopied: boolean;
  onCopy?: () => void;
}

const ROW_CLASS = "group -mx-2 flex min-h-8 w-[calc(100%+1rem)] items-center gap-3 rounded-lg px-2 text-ui";

function FactRow({ label, value, isId, isCopied, onCopy }: FactRowProps) {
  const { t } = useI18n();
  const Icon = isCopied ? Check : Copy;
  const content = (
    <>
      <span className="flex-1 text-start text-muted-foreground">{label}</span>
      {isCopied ? (
        <span className="font-medium text-success">{t("Скопировано")}</span>
      ) : (
        <span title={value} className={mergeClassNames("min-w-0 truncate", isId && "font-mono text-xs")}>
          {isId ? shortenId(value) : value}
        </span>
      )}
      {onCopy ? (
        <Icon
          aria-hidden
          className={mergeClassNames(
            "size-3.5 shrink-0",
            isCopied ? "text-success" : "text-faint-foreground group-hover:text-foreground",
          )}
        />
      ) : (
        <i className="size-3.5 shrink-0" />
      )}
    </>
  );
  return onCopy ? (
    <button
      type="button"
      title={t("Скопировать")}
      aria-label={t("Скопировать: {{label}}", { label })}
      onClick={onCopy}
      className={mergeClassNames(
        ROW_CLASS,
        "outline-none hover:bg-accent focus-visible:focus-ring max-md:min-h-touch",
        isCopied && "bg-accent",
      )}
    >
      {content}
    </button>
  ) : (
    <p className={ROW_CLASS}>{content}</p>
  );
}
