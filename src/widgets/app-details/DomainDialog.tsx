import { LoaderCircle } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useInstallationDomainOps } from "@/entities/apps/detail";
import {
  DEFAULT_EXPIRY_NOTICE_DAYS,
  isValidDomainName,
  normalizeDomainInput,
  parseExpiryNoticeDays,
  readableDomain,
} from "@/entities/apps/domains";
import type { AppDomain } from "@/entities/apps/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from "@/shared/ui/Dialog";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { TextareaField } from "@/shared/ui/TextareaField";
import { ValidatedTextField } from "@/shared/ui/ValidatedTextField";
import { type DomainForm, type DomainFormKind, needsCertificate, readDomainForm } from "./domainForm";
import { domainErrorText, INVALID_DOMAIN } from "./domainTexts";

const TITLES: Record<DomainFormKind, string> = {
  attach: "Подключить домен",
  certificate: "Заменить сертификат",
  notices: "Напоминания о сертификате",
};

interface DomainDialogProps {
  installationId: string;
  kind: DomainFormKind;
  /** None for a new one. */
  domain?: AppDomain;
  onClose(): void;
}

export function DomainDialog({ installationId, kind, domain, onClose }: DomainDialogProps) {
  const { t } = useI18n();
  const { mutate, isPending, error } = useInstallationDomainOps(installationId);
  const [form, setForm] = useState<DomainForm>({
    name: domain?.domain ?? "",
    isOwnCertificate: false,
    certificate: "",
    key: "",
    notices: (domain?.expiryNoticeDays ?? DEFAULT_EXPIRY_NOTICE_DAYS).join(", "),
  });
  const change = (part: Partial<DomainForm>) => setForm((form) => ({ ...form, ...part }));
  const operation = readDomainForm(kind, form);
  /** Half a name is none yet, so it is judged when its field is left. */
  const [isNameLeft, setIsNameLeft] = useState(false);
  const isNameWrong =
    isNameLeft && form.name.trim() !== "" && !isValidDomainName(normalizeDomainInput(form.name));
  const isNew = kind === "attach";
  const asksForCertificate =
    kind === "certificate" || (isNew && form.isOwnCertificate && needsCertificate(form));

  function submit(event: FormEvent): void {
    event.preventDefault();
    if (operation && !isPending) mutate(operation, { onSuccess: onClose });
  }

  return (
    <Dialog open onOpenChange={(open) => !open && !isPending && onClose()}>
      <DialogContent className="sm:max-w-md">
        <DialogHeader>
          <DialogTitle>{t(TITLES[kind])}</DialogTitle>
          {domain && <p className="wrap-anywhere text-muted-foreground">{readableDomain(domain.domain)}</p>}
        </DialogHeader>
        <form onSubmit={submit} className="flex flex-col gap-4">
          {isNew && (
            <ValidatedTextField
              label={t("Домен")}
              placeholder="app.example.com"
              autoCapitalize="none"
              spellCheck={false}
              value={form.name}
              disabled={isPending}
              error={isNameWrong ? t(INVALID_DOMAIN) : null}
              onBlur={() => setIsNameLeft(true)}
              onValueChange={(name) => change({ name })}
            />
          )}
          {isNew && needsCertificate(form) && (
            <div className="flex flex-col items-start gap-1.5">
              <SegmentedChoice
                label={t("Сертификат")}
                options={[
                  { value: "issued", text: t("Выпустить сертификат") },
                  { value: "own", text: t("Загрузить свой") },
                ]}
                value={form.isOwnCertificate ? "own" : "issued"}
                disabled={isPending}
                onChange={(value) => change({ isOwnCertificate: value === "own" })}
              />
              {!form.isOwnCertificate && (
                <p className="text-muted-foreground text-xs">
                  {t("Сертификат выпустим сами. Домен оплачивается с активации.")}
                </p>
              )}
            </div>
          )}
          {asksForCertificate && (
            <>
              <TextareaField
                label={t("Сертификат (PEM)")}
                placeholder="-----BEGIN CERTIFICATE-----"
                spellCheck={false}
                className="max-h-40 font-mono text-xs"
                value={form.certificate}
                disabled={isPending}
                onValueChange={(certificate) => change({ certificate })}
              />
              <TextareaField
                label={t("Закрытый ключ (PEM)")}
                placeholder="-----BEGIN PRIVATE KEY-----"
                spellCheck={false}
                autoComplete="off"
                className="max-h-40 font-mono text-xs"
                value={form.key}
                disabled={isPending}
                onValueChange={(key) => change({ key })}
              />
            </>
          )}
          {(kind === "notices" || (isNew && asksForCertificate)) && (
            <ValidatedTextField
              label={t("За сколько дней напомнить об окончании")}
              inputMode="numeric"
              value={form.notices}
              disabled={isPending}
              validate={(text) =>
                parseExpiryNoticeDays(text) !== null || t("До десяти чисел от 1 до 365 через запятую")
              }
              onValueChange={(notices) => change({ notices })}
            />
          )}
          {error && (
            <p role="alert" className="text-destructive text-xs">
              {domainErrorText(error)}
            </p>
          )}
          <DialogFooter>
            <Button variant="ghost" disabled={isPending} onClick={onClose}>
              {t("Отмена")}
            </Button>
            <Button type="submit" disabled={!operation || isPending}>
              {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
              {isNew ? t("Подключить") : t("Сохранить")}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
