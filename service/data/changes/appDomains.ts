/*
 * Attaches domains to installations and follows their certificates. A domain that needs a
 * certificate issued starts as AWAITING_ACTIVATION; activation moves it to DNS_NOT_CONFIGURED and,
 * after a delay, to ACTIVE. Other domains have no issue state and count as activated at once.
 */
import { Refusal } from "../../server/route.ts";
import type { AppDomain, Installation } from "../apps.ts";
import type { World } from "../world.ts";

const DAY = 86_400_000;
const CERTIFICATE_DAYS = 90;
const ISSUED_MS = 20_000;

/**
 * At least two labels of lower-case letters, digits and inner hyphens, each up to 63 characters,
 * 253 in all: "a.io" passes, "localhost" and "-a.io" don't.
 */
const NAME = /^(?=.{1,253}$)[a-z\d]([a-z\d-]{0,61}[a-z\d])?(\.[a-z\d]([a-z\d-]{0,61}[a-z\d])?)+$/;

interface DomainInput {
  domain: string;
  hasAutoCertificate?: boolean;
  certificate?: string;
  noticeDays?: number[];
}

export function domainOf({ domains }: Installation, name: string): AppDomain {
  const domain = domains.find((other) => other.domain === name);
  if (!domain) throw new Refusal(404, "DOMAIN_NOT_FOUND");
  return domain;
}

function readCertificate({ clock }: World, certificate: string): number {
  if (!certificate.includes("BEGIN CERTIFICATE")) throw new Refusal(400, "INVALID_CERTIFICATE");
  return clock.now() + CERTIFICATE_DAYS * DAY;
}

export function attachDomain(world: World, installation: Installation, input: DomainInput): AppDomain {
  const { certificate, domain: name, hasAutoCertificate = true, noticeDays = null } = input;
  if (!NAME.test(name)) throw new Refusal(400, "INVALID_DOMAIN");
  // Names are unique across all installations, not just within this one.
  const all = [...world.apps.installations.values()].flatMap(({ domains }) => domains);
  if (all.some((other) => other.domain === name)) throw new Refusal(409, "DOMAIN_ALREADY_EXISTS");
  const isOurs = name.endsWith(`.${world.webDomain}`);
  const needsIssue = hasAutoCertificate && !isOurs;
  // Without an automatic certificate the caller must bring one: if it is missing, readCertificate
  // throws before anything is stored.
  const domain: AppDomain = {
    domain: name,
    hasAutoCertificate,
    noticeDays,
    certificateExpiresAt: hasAutoCertificate ? null : readCertificate(world, certificate ?? ""),
    activatedAt: needsIssue ? null : world.clock.now(),
    issue: needsIssue ? "AWAITING_ACTIVATION" : null,
  };
  installation.domains.push(domain);
  return domain;
}

/** The certificate comes a little later. Names below "broken" never lead here. */
export function activateDomain(world: World, installation: Installation, name: string): AppDomain {
  const domain = domainOf(installation, name);
  if (!domain.issue || domain.issue === "ACTIVE") return domain;
  domain.issue = "DNS_NOT_CONFIGURED";
  domain.activatedAt ??= world.clock.now();
  if (name.startsWith("broken.")) return domain;
  world.later(ISSUED_MS, () => {
    // The state may have changed during the delay, for instance when changeDomain brought in a
    // certificate; its expiry must not be overwritten then.
    if (domain.issue !== "DNS_NOT_CONFIGURED") return;
    domain.issue = "ACTIVE";
    domain.certificateExpiresAt = world.clock.now() + CERTIFICATE_DAYS * DAY;
  });
  return domain;
}

export function changeDomain(world: World, installation: Installation, input: DomainInput): AppDomain {
  const { certificate, hasAutoCertificate, noticeDays } = input;
  const domain = domainOf(installation, input.domain);
  if (certificate !== undefined) {
    domain.certificateExpiresAt = readCertificate(world, certificate);
    Object.assign(domain, { hasAutoCertificate: false, issue: null });
  }
  if (noticeDays) domain.noticeDays = noticeDays;
  // Only a switch from off to on starts the issue anew; repeating the setting leaves an active
  // domain as it is.
  if (hasAutoCertificate && !domain.hasAutoCertificate) {
    Object.assign(domain, { hasAutoCertificate, noticeDays: null, issue: "AWAITING_ACTIVATION" });
  }
  return domain;
}
