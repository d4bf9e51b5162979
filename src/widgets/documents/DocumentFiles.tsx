import type { OpenDocumentTab } from "@/entities/documents/openDocuments";
import type { DocumentRecord } from "@/entities/documents/records";
import { PERSONAL_SPACE, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { PersonalFilesProvider } from "@/features/personal-conversation/PersonalFilesProvider";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AttachmentFileChip } from "@/widgets/attachments/AttachmentFileChip";

interface DocumentFilesProps {
  place: Pick<OpenDocumentTab, "teamId" | "threadId">;
  files: DocumentRecord["attachments"];
}

/** What came along with a document. */
export function DocumentFiles({ place: { teamId, threadId }, files }: DocumentFilesProps) {
  const { t } = useI18n();
  const list = (
    <ul aria-label={t("Файлы")} className="mt-6 flex flex-wrap gap-2">
      {files.map((file) => (
        <li key={file.id} className="min-w-0">
          <AttachmentFileChip
            teamId={teamId}
            threadId={threadId}
            attachment={file}
            className="max-md:h-touch"
          />
        </li>
      ))}
    </ul>
  );
  if (teamId !== PERSONAL_SPACE) return list;
  return <PersonalFilesProvider chatId={personalChatIdOf(threadId)}>{list}</PersonalFilesProvider>;
}
