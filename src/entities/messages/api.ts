/** A file of a new message: sent with it, or sent before in parts. */
export type PostAttachment = { kind: "MEDIA" | "FILE" } & ({ file: File } | { uploadId: string });
