/** So much one request takes with its message. */
export const LARGE_UPLOAD_THRESHOLD_BYTES = 200_000_000;

/** Such a file is sent in parts, before its message. */
export const isLargeUploadFile = ({ size }: { size: number }): boolean => size > LARGE_UPLOAD_THRESHOLD_BYTES;
