import { Copy, Ellipsis, ExternalLink, Globe, LoaderCircle, Plus } from "lucide-react";
import { useState } from "react";
import { useInstallationDomainOps } from "@/entities/apps/detail";
import { domainKind, isDomainIssuePending, isDomainOpenable, readableDomain } from "@/entities/apps/domains";
import type { AppDomain } from "@/entities/apps/records";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { CopyValueButton } from "@/shared/ui/CopyValueButton";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { DetailsSection } from "./DetailsSection";
import { DomainDialog } from "./DomainDialog";
import type { DomainFormKind } from "./domainForm";
import { domainErrorText, domainState } from "./domainTexts";

interface DomainsSectionProps {
  installationId: string;
  domains: readonly AppDomain[];
  /** Only the owner changes domains. */
  isOwner: boolean;
}

type Asked = { kind: DomainFormKind; domain?: AppDomain } | { kind: "detach"; domain: AppDomain };

/** The app's addresses besides the one that the platform gave it. */
export function DomainsSection({ installationId, domains, isOwner }: DomainsSectionProps) {
  const { t } = useI18n();
  const [asked, setAsked] = useState<Asked | null>(null);
  const close = () => setAsked(null);
  return (
    <DetailsSection
      icon={Globe}
      title={t("Домены")}
      count={domains.length}
      actions={
        isOwner && (
          <TooltipIconButton
            size="icon-xs"
            tooltip={t("Подключить домен")}
            className="text-muted-foreground max-md:size-touch"
            onClick={() => setAsked({ kind: "attach" })}
          >
            <Plus aria-hidden className="size-4" />
          </TooltipIconButton>
        )
      }
    >
      {domains.map((domain) => (
        <DomainRow
          key={domain.domain}
          installationId={installationId}
          domain={domain}
          isOwner={isOwner}
          onAsk={(kind) => setAsked({ kind, domain })}
        />
      ))}
      {domains.length === 0 && (
        <p className="text-muted-foreground text-ui">{t("Свой адрес можно подключить кнопкой «+»")}</p>
      )}
      {asked?.kind === "detach" ? (
        <DetachDialog installationId={installationId} domain={asked.domain} onClose={close} />
      ) : (
        asked && <DomainDialog installationId={installationId} {...asked} onClose={close} />
      )}
    </DetailsSection>
  );
}

interface DomainRowProps {
  installationId: string;
  domain: AppDomain;
  isOwner: boolean;
  onAsk(kind: Exclude<Asked["kind"], "attach">): void;
}

function DomainRow({ installationId, domain, isOwner, onAsk }: DomainRowProps) {
  const { t } = useI18n();
  const change = useInstallationDomainOps(installationId, {
    onError: (error) => appToast.error(domainErrorText(error)),
  });
  const { text, isWaiting } = domainState(domain);
  const name = domain.domain;
  const url = `https://${name}`;
  const isPending = isDomainIssuePending(domain);
  return (
    <div>
      <div className="flex min-h-12 items-center gap-3 py-1">
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{readableDomain(name)}</span>
          <span
            className={mergeClassNames("block text-xs", isWaiting ? "text-warning" : "text-muted-foreground")}
          >
            {text}
          </span>
        </span>
        {isOwner && isPending && (
          <Button
            size="sm"
            disabled={change.isPending}
            className="bg-primary-soft text-primary hover:bg-[color-mix(in_srgb,var(--primary-soft),var(--primary)_12%)] max-md:h-10"
            onClick={() => change.mutate({ kind: "activate", domain: name })}
          >
            {change.isPending && <LoaderCircle aria-hidden className="animate-spin" />}
            {domain.issueState === "AWAITING_ACTIVATION" ? t("Активировать") : t("Проверить")}
          </Button>
        )}
        <DropdownMenu>
          <DropdownMenuTrigger
            title={t("Действия с доменом")}
            aria-label={t("Действия с доменом")}
            className="-mr-2 flex size-8 shrink-0 items-center justify-center rounded-full outline-none hover:bg-accent focus-visible:focus-ring max-md:size-touch"
          >
            <Ellipsis aria-hidden className="size-4" />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            {isDomainOpenable(domain) && (
              <DropdownMenuItem onClick={() => window.open(url, "_blank", "noopener,noreferrer")}>
                <ExternalLink aria-hidden />
                {t("Открыть")}
              </DropdownMenuItem>
            )}
            <DropdownMenuItem onClick={() => void copyWithToast(url)}>
              <Copy aria-hidden />
              {t("Скопировать адрес")}
            </DropdownMenuItem>
            {isOwner && (
              <>
                <DropdownMenuSeparator />
                {domainKind(domain) !== "platform" && (
                  <DropdownMenuItem onClick={() => onAsk("certificate")}>
                    {domainKind(domain) === "uploaded"
                      ? t("Заменить сертификат…")
                      : t("Загрузить свой сертификат…")}
                  </DropdownMenuItem>
                )}
                {domainKind(domain) === "uploaded" && (
                  <>
                    <DropdownMenuItem onClick={() => onAsk("notices")}>
                      {t("Напоминания о сертификате…")}
                    </DropdownMenuItem>
                    <DropdownMenuItem
                      onClick={() =>
                        change.mutate({
                          kind: "update",
                          body: { domain: name, certificate_auto_issue: true },
                        })
                      }
                    >
                      {t("Выпускать сертификат автоматически")}
                    </DropdownMenuItem>
                  </>
                )}
                <DropdownMenuItem variant="destructive" onClick={() => onAsk("detach")}>
                  {t("Отключить…")}
                </DropdownMenuItem>
              </>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      </div>
      {isOwner &&
        isPending &&
        domain.dnsRecords.map((record) => <DnsRecord key={record.value} {...record} />)}
    </div>
  );
}

function DnsRecord({ type, name, value }: AppDomain["dnsRecords"][number]) {
  const { t } = useI18n();
  return (
    <div className="mt-1 mb-2 grid grid-cols-[auto_1fr_auto] items-center gap-x-4 rounded-lg bg-accent py-1 pr-1 pl-3 font-mono text-xs">
      <span className="text-muted-foreground">{type}</span>
      <span title={`${name} → ${value}`} className="truncate">
        {name} → {value}
      </span>
      <CopyValueButton value={value} label={t("Копировать запись")} />
    </div>
  );
}

interface DetachDialogProps {
  installationId: string;
  domain: AppDomain;
  onClose(): void;
}

function DetachDialog({ installationId, domain: { domain }, onClose }: DetachDialogProps) {
  const { t } = useI18n();
  const { mutate, isPending, error } = useInstallationDomainOps(installationId);
  return (
    <ConfirmDialog
      isOpen
      title={t("Отключить домен?")}
      description={t("По адресу «{{domain}}» приложение больше не откроется.", {
        domain: readableDomain(domain),
      })}
      confirmLabel={t("Отключить")}
      isConfirmLoading={isPending}
      errorMessage={error && domainErrorText(error)}
      onConfirm={() => mutate({ kind: "detach", domain }, { onSuccess: onClose })}
      onCancel={onClose}
    />
  );
}
