import { useQuery } from "@tanstack/react-query";
import { fetchPersonalMessageHistory } from "@/entities/personal-chats/api";
import type { EarlierText } from "@/entities/personal-chats/records";
import { globalUsersErrorMessage } from "@/entities/personal-chats/texts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Modal } from "@/shared/ui/dialogs/Modal";
import { ListTime } from "@/shared/ui/ListTime";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

interface MessageHistoryDialogProps {
  chatId: string;
  messageId: string;
  onClose: () => void;
}

/** What a message said before it was changed. */
export function MessageHistoryDialog({ chatId, messageId, onClose }: MessageHistoryDialogProps) {
  const { t } = useI18n();
  const { data, error } = useQuery<EarlierText[]>({
    queryKey: ["global-chats", "history", chatId, messageId],
    queryFn: ({ signal }) => fetchPersonalMessageHistory(chatId, messageId, { signal }),
    refetchOnMount: "always",
    // Each change makes another list.
    gcTime: 0,
  });
  return (
    <Modal isOpen onClose={onClose} title={t("История изменений")}>
      {error ? (
        <p role="alert" className="text-destructive text-sm">
          {globalUsersErrorMessage(error, t("Не удалось загрузить историю сообщения"))}
        </p>
      ) : !data ? (
        <SkeletonRegion label={t("Загрузка")}>
          <SkeletonLine className="w-48" />
          <SkeletonLine className="w-32" />
        </SkeletonRegion>
      ) : data.length === 0 ? (
        <p className="text-muted-foreground text-sm">{t("История пуста")}</p>
      ) : (
        <ol className="flex flex-col gap-3">
          {data.map(({ text, at }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they never change their order
            <li key={index}>
              <p className="wrap-anywhere whitespace-pre-wrap text-message">{text}</p>
              <p className="text-muted-foreground text-xs">
                <ListTime at={at} />
              </p>
            </li>
          ))}
        </ol>
      )}
    </Modal>
  );
}
