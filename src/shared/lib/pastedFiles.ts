/** Cells of a table bring a picture of themselves along, and are text all the same. */
export function pastedFiles(data: DataTransfer): File[] {
  const isText = data.getData("text/html") && data.getData("text/plain");
  return isText ? [] : [...data.files];
}
