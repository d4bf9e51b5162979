import { downloadTeamFile } from "@/entities/attachments/api";
import type { AttachmentSource } from "@/entities/attachments/sourceOverride";
import { resolveBridgeAttachmentUrl } from "@/entities/bridges/files";
import type { ThreadMessage } from "@/entities/messages/records";

interface OutsideFiles {
  /** The message as rows may have it: without the addresses that are kept here. */
  takeFiles(message: ThreadMessage): ThreadMessage;
  files: AttachmentSource;
}

/** The files of one dialog with somebody outside: only requests with a token reach them. */
export function createOutsideFiles(teamId: string, scope: string): OutsideFiles {
  /** By the ids of the files. */
  const addresses = new Map<string, string>();
  return {
    takeFiles(message) {
      const attachments = message.attachments.map((attachment) => {
        const { url: address, ...file } = attachment;
        const place = address ? resolveBridgeAttachmentUrl(address, teamId) : null;
        if (!place?.withAuth) return attachment;
        addresses.set(file.id, place.url);
        return file;
      });
      return { ...message, attachments };
    },
    files: {
      scope,
      async fetchBlob(attachmentId, options) {
        const address = addresses.get(attachmentId);
        if (!address) throw new Error(`No address of the file ${attachmentId}`);
        return downloadTeamFile(teamId, address, options);
      },
    },
  };
}
