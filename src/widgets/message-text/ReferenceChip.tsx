import { FileText, GitBranch, type LucideIcon, Users } from "lucide-react";
import type { MentionIdentity } from "@/entities/messages/mentionIdentity";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ICON_ROOM_CLASS } from "./MentionChip";

interface Look {
  Icon: LucideIcon;
  missingTitle: string;
  openLabel: string;
}

const DOCUMENT: Look = {
  Icon: FileText,
  missingTitle: "Документ недоступен",
  openLabel: "Открыть документ {{name}}",
};
const CONTACT: Look = { Icon: Users, missingTitle: "Контакт недоступен", openLabel: "" };
const RELATION: Look = {
  Icon: GitBranch,
  missingTitle: "Связь недоступна",
  openLabel: "Открыть связь {{name}}",
};

/** A document, a contact or a related chat. */
export function ReferenceChip({
  identity: { entityType, label, isResolved },
  onOpen,
}: {
  identity: MentionIdentity;
  onOpen: (() => void) | undefined;
}) {
  const { t } = useI18n();
  const look = entityType === "document" ? DOCUMENT : entityType === "contact" ? CONTACT : RELATION;
  const content = (
    <>
      <look.Icon aria-hidden />
      <bdi>{label}</bdi>
    </>
  );
  const className = mergeClassNames(
    "font-medium wrap-anywhere",
    ICON_ROOM_CLASS,
    isResolved ? "text-primary" : "text-muted-foreground",
  );
  if (!isResolved || !onOpen) {
    return (
      <span title={isResolved ? label : t(look.missingTitle)} className={className}>
        {content}
      </span>
    );
  }
  return (
    <button
      type="button"
      title={label}
      aria-label={t(look.openLabel, { name: label })}
      className={mergeClassNames(
        className,
        "inline rounded-xs text-left underline-offset-2 outline-none hover:underline focus-visible:focus-ring",
      )}
      onClick={onOpen}
    >
      {content}
    </button>
  );
}
