import { File as FileIcon, LoaderCircle, type LucideIcon } from "lucide-react";
import type { MessageAttachment } from "@/entities/attachments/records";
import { formatCallFileSize } from "@/shared/lib/format/fileSize";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useAttachmentOpen } from "@/widgets/attachments/useAttachmentOpen";

interface CallChipProps {
  icon: LucideIcon;
  title: string;
  hint?: string | null;
  isBusy?: boolean;
  isOn?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

export function CallChip({ icon, title, hint, isBusy = false, isOn, disabled, onClick }: CallChipProps) {
  const Icon = isBusy ? LoaderCircle : icon;
  return (
    <button
      type="button"
      title={hint ? `${title}, ${hint}` : undefined}
      aria-pressed={isOn}
      disabled={disabled && !isBusy}
      className={mergeClassNames(
        "relative flex h-7 max-w-full items-center gap-1.5 rounded-full px-2.5 font-medium text-xs outline-none transition-colors duration-hover focus-visible:focus-ring disabled:opacity-45 max-md:after:absolute max-md:after:inset-x-0 max-md:after:-inset-y-2",
        isOn
          ? "bg-primary-soft text-primary"
          : "bg-(--inset,var(--accent)) enabled:hover:bg-(--inset-hover,var(--accent-strong))",
      )}
      onClick={onClick}
    >
      <Icon aria-hidden className={mergeClassNames("size-3.5 shrink-0", isBusy && "animate-spin")} />
      <bdi className="truncate">{title}</bdi>
    </button>
  );
}

interface CallFileChipProps {
  teamId: string;
  threadId: string;
  attachment: MessageAttachment;
  title: string;
}

/** A file that came with a call. */
export function CallFileChip({ teamId, threadId, attachment, title }: CallFileChipProps) {
  const { open, isDownloading, disabled } = useAttachmentOpen(threadId, attachment, teamId);
  return (
    <CallChip
      icon={FileIcon}
      title={title}
      hint={formatCallFileSize(attachment.size)}
      isBusy={isDownloading}
      disabled={disabled}
      onClick={open}
    />
  );
}
