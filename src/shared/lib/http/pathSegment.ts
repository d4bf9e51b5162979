/** An id from outside in a path. "." and ".." would lead to another place. */
export function pathSegment(id: string): string {
  const encoded = encodeURIComponent(id);
  if (encoded === "." || encoded === "..") throw new Error("Недопустимый id в адресе");
  return encoded;
}
