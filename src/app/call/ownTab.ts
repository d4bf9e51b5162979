/** A window that a page has opened begins with a copy of what that page's tab keeps, and would pass for it. */
for (const key of ["qlo.ws.device.v1", "qlo.ws.delivery.v1", "qlo.large-uploads.tab"]) {
  try {
    sessionStorage.removeItem(key);
  } catch {
    // Then nothing was copied either.
  }
}
