import { useMemo } from "react";
import { type ThreadDocumentItem, useThreadDocumentsQuery } from "@/entities/documents/queries";
import { isSystemChat } from "@/entities/threads/kinds";
import type { ThreadDetails, ThreadFile } from "@/entities/threads/records";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { AttachmentView, ThreadSharedContent } from "./threadData";

type Id = string;

const NO_DOCUMENTS: ThreadDocumentItem[] = [];

/** What lies in a conversation beside its messages, as its details list it. */
export function useThreadResourceTabs({
  teamId,
  threadId,
  details,
  isReady,
  canViewDocuments,
  resource,
  streamId,
}: {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  details: ThreadDetails | null | undefined;
  isReady: boolean;
  canViewDocuments: boolean;
  resource: ThreadResource;
  streamId?: Id | null;
}): ThreadSharedContent {
  const mayHaveDocuments = canViewDocuments && !(resource === "chat" && details && isSystemChat(details));
  const { data, isFetched } = useThreadDocumentsQuery(
    teamId,
    threadId,
    {},
    { enabled: isReady && mayHaveDocuments, resource, streamId },
  );
  const documents = data ?? (mayHaveDocuments && !isFetched ? undefined : NO_DOCUMENTS);

  return useMemo(() => {
    const { tags = [], files = [], media = [], links = [] } = details ?? {};
    return {
      documents,
      tags: tags.map(({ tag }) => tag),
      files: files.map((file) => ({
        ...toItem("file", file),
        ...(file.createdAt !== undefined && { createdAt: file.createdAt }),
      })),
      media: media.map((file) => toItem("media", file)),
      links: links.map(({ link, messageId }) =>
        withoutAbsent<AttachmentView>({
          id: messageId ?? link,
          type: "link",
          name: link,
          fromMessageId: messageId,
        }),
      ),
    };
  }, [details, documents]);
}

function toItem(type: "file" | "media", file: ThreadFile): AttachmentView {
  const { createdAt: _, expiresDate: expiresAt, ...shown } = file;
  return withoutAbsent<AttachmentView>({ ...shown, type, expiresAt });
}

/**
 * A list of the details completed by what the messages show: sizes that it lacks, and files that are not in it yet.
 * The list itself comes back when nothing was missing.
 */
export function mergeAttachmentDimensions(
  primary: AttachmentView[] | null | undefined,
  extra: AttachmentView[],
): AttachmentView[] {
  if (!primary) return extra;
  const extraById = new Map(extra.map((item) => [item.id, item]));
  let isChanged = false;
  const merged = primary.map((item) => {
    const found = extraById.get(item.id);
    extraById.delete(item.id);
    if ((item.width && item.height) || !found?.width || !found.height) return item;
    isChanged = true;
    return { ...item, width: found.width, height: found.height };
  });
  if (!isChanged && extraById.size === 0) return primary;
  return [...merged, ...extraById.values()];
}
