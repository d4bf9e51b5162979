import type { MessageAttachment } from "@/entities/attachments/records";

/** The few things of a contact file that its card shows. */
export interface VCardSummary {
  name: string | null;
  organization: string | null;
  phones: string[];
  emails: string[];
  address: string | null;
  url: string | null;
  latitude: number | null;
  longitude: number | null;
}

export function isVCardAttachment({
  name,
  extension,
}: Pick<MessageAttachment, "name" | "extension">): boolean {
  return extension?.toLowerCase() === "vcf" || (name?.toLowerCase().endsWith(".vcf") ?? false);
}

/** Null when it is no such file, or says nothing that could be shown. */
export function parseVCard(text: string): VCardSummary | null {
  if (!text.toUpperCase().includes("BEGIN:VCARD")) return null;
  let structuredName: string | null = null;
  const card: VCardSummary = {
    name: null,
    organization: null,
    phones: [],
    emails: [],
    address: null,
    url: null,
    latitude: null,
    longitude: null,
  };
  for (const line of unfoldLines(text)) {
    const colon = line.indexOf(":");
    if (colon < 0) continue;
    const head = line.slice(0, colon).toUpperCase();
    const written = line.slice(colon + 1);
    const value = unescapeValue(head.includes("QUOTED-PRINTABLE") ? decodeBytes(written) : written).trim();
    if (!value) continue;
    switch (head.split(";", 1)[0]) {
      case "FN":
        card.name = value;
        break;
      case "N": {
        const [family = null, given] = value.split(";").filter(Boolean);
        structuredName = given ? `${given} ${family}` : family;
        break;
      }
      case "ORG":
        card.organization = value.split(";", 1)[0] || null;
        break;
      case "TEL":
        if (!card.phones.includes(value)) card.phones.push(value);
        break;
      case "EMAIL":
        if (!card.emails.includes(value)) card.emails.push(value);
        break;
      case "ADR":
        card.address = joinAddress(value) || card.address;
        break;
      case "URL":
        card.url = value;
        break;
      case "GEO":
        Object.assign(card, parsePosition(value));
    }
  }
  card.name ??= structuredName;
  const { phones, emails, ...single } = card;
  const isEmpty =
    !phones.length && !emails.length && Object.values({ ...single, organization: null }).every(isNull);
  return isEmpty ? null : card;
}

/** A position without anybody to call is a place. */
export function isPlaceCard({ latitude, longitude, phones, emails }: VCardSummary): boolean {
  return latitude !== null && longitude !== null && !phones.length && !emails.length;
}

export function contactInitials(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2);
  return words.map((word) => [...word][0]?.toUpperCase() ?? "").join("");
}

/** Long lines are broken; what goes on begins with a space, or with the next byte. */
const unfoldLines = (text: string) =>
  text
    .replaceAll("\r\n", "\n")
    .replace(/\n[ \t]|=\n(?==[\dA-F]{2})/g, "")
    .split("\n");

/** "=D0=9C": Android phones write all letters so that aren't Latin. */
function decodeBytes(value: string): string {
  try {
    return decodeURIComponent(value.replaceAll("%", "%25").replace(/=([\dA-F]{2})/g, "%$1"));
  } catch {
    return value;
  }
}

const unescapeValue = (value: string) =>
  value.replace(/\\n/gi, " ").replaceAll("\\,", ",").replaceAll("\\;", ";");

const joinAddress = (value: string) =>
  value
    .split(";")
    .map((part) => part.trim())
    .filter(Boolean)
    .join(", ");

function parsePosition(value: string): Pick<VCardSummary, "latitude" | "longitude"> | null {
  const parts = value
    .replace(/^geo:/i, "")
    .split(/[;,]/)
    .map((part) => part.trim());
  const [latitude = Number.NaN, longitude = Number.NaN] = parts.map((part) =>
    part ? Number(part) : Number.NaN,
  );
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 ? { latitude, longitude } : null;
}

const isNull = (value: unknown) => value === null;
