import type { DomainOperation } from "@/entities/apps/detail";
import {
  isPlatformSubdomain,
  isValidDomainName,
  normalizeDomainInput,
  parseExpiryNoticeDays,
} from "@/entities/apps/domains";

/** "attach" a new domain, or give another certificate or other reminders to one that is there. */
export type DomainFormKind = "attach" | "certificate" | "notices";

export interface DomainForm {
  /** As it was typed. */
  name: string;
  /** The owner's own certificate, as opposed to one that is issued for him. */
  isOwnCertificate: boolean;
  certificate: string;
  key: string;
  notices: string;
}

/** A domain of the platform itself comes with its certificate. */
export const needsCertificate = ({ name }: DomainForm) => !isPlatformSubdomain(normalizeDomainInput(name));

/** What the form asks for; null while something lacks or is wrong. */
export function readDomainForm(kind: DomainFormKind, form: DomainForm): DomainOperation | null {
  const domain = normalizeDomainInput(form.name);
  const certificate = form.certificate.trim();
  const certificate_key = form.key.trim();
  const expiry_notice_days = parseExpiryNoticeDays(form.notices);
  const hasCertificate = certificate !== "" && certificate_key !== "";
  if (!isValidDomainName(domain)) return null;
  if (kind === "certificate") {
    return hasCertificate ? { kind: "update", body: { domain, certificate, certificate_key } } : null;
  }
  if (kind === "notices") {
    return expiry_notice_days && { kind: "update", body: { domain, expiry_notice_days } };
  }
  if (!needsCertificate(form)) return { kind: "attach", body: { domain } };
  if (!form.isOwnCertificate) return { kind: "attach", body: { domain, certificate_auto_issue: true } };
  if (!hasCertificate || !expiry_notice_days) return null;
  return {
    kind: "attach",
    body: { domain, certificate_auto_issue: false, certificate, certificate_key, expiry_notice_days },
  };
}
