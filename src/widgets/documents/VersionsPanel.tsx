import { X } from "lucide-react";
import { useDocumentHistoryQuery } from "@/entities/documents/documentQueries";
import type { DocumentPlace } from "@/entities/documents/listApi";
import type { DocumentVersion } from "@/entities/documents/records";
import { formatClockTime } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { authorNameOf, groupVersions } from "./versions";

interface VersionsPanelProps {
  place: DocumentPlace & { teamId: string };
  docId: string;
  chosen: DocumentVersion | null;
  onChoose: (version: DocumentVersion) => void;
  onClose: () => void;
}

export function VersionsPanel({ place, docId, chosen, onChoose, onClose }: VersionsPanelProps) {
  const { t } = useI18n();
  const { data, isPending, isError, refetch } = useDocumentHistoryQuery(place, docId);
  const days = groupVersions(data ?? []);
  return (
    <aside
      aria-label={t("История версий")}
      className="flex w-66 shrink-0 flex-col border-l bg-card max-md:absolute max-md:inset-0 max-md:z-floating max-md:w-full"
    >
      <header className="flex h-12 shrink-0 items-center justify-between pr-2 pl-4 font-semibold text-sm">
        {t("История версий")}
        <TooltipIconButton
          tooltip={t("Закрыть историю")}
          size="icon-sm"
          className="max-md:size-touch"
          onClick={onClose}
        >
          <X className="text-muted-foreground" />
        </TooltipIconButton>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {isPending && <Note>{t("Загрузка…")}</Note>}
        {isError && !data && (
          <LoadErrorState title={t("Не удалось загрузить историю")} onRetry={() => void refetch()} />
        )}
        {data?.length === 0 && <Note>{t("История пуста")}</Note>}
        {days.map(({ label, versions }) => (
          <section key={label} aria-label={label}>
            <h3 className="px-2 pt-3 pb-1 font-semibold text-2xs text-muted-foreground uppercase tracking-[0.04em]">
              {label}
            </h3>
            {versions.map((version) => {
              const isChosen = version.createdAt === chosen?.createdAt;
              const name = authorNameOf(version.author);
              return (
                <button
                  key={version.createdAt}
                  type="button"
                  // Of some nothing is left but how they began.
                  disabled={version.preview !== undefined}
                  aria-current={isChosen}
                  className={mergeClassNames(
                    "flex w-full gap-2.5 rounded-lg p-2 text-left outline-none hover:bg-accent focus-visible:focus-ring",
                    isChosen && "bg-primary-soft hover:bg-primary-soft",
                  )}
                  onClick={() => onChoose(version)}
                >
                  {version.author && (
                    <Avatar name={name} src={version.author.avatarUrl} size="xs" className="mt-px" />
                  )}
                  <span className="min-w-0 flex-1">
                    <span className="flex items-baseline gap-1.5 font-medium text-ui">
                      <span className="truncate">{version.author ? name : version.title}</span>
                      <time className="ml-auto font-normal text-muted-foreground text-tiny">
                        {formatClockTime(version.createdAt)}
                      </time>
                    </span>
                    <span className="line-clamp-2 text-muted-foreground text-xs">{version.change}</span>
                  </span>
                </button>
              );
            })}
          </section>
        ))}
      </div>
    </aside>
  );
}

const Note = ({ children }: { children: string }) => (
  <p className="px-2 py-6 text-center text-muted-foreground text-sm">{children}</p>
);
