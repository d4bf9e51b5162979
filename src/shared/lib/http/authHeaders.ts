export function buildAuthHeaders({
  token,
  json = false,
  teamId,
  extra,
}: {
  token?: string | null;
  json?: boolean;
  teamId?: string | null;
  extra?: Record<string, string>;
}): Record<string, string> {
  const headers = { ...extra };
  if (token) headers.Authorization = `Bearer ${token}`;
  if (teamId !== null && teamId !== undefined && teamId !== "") headers["x-team-id"] = String(teamId);
  const hasContentType = Object.keys(headers).some((name) => name.toLowerCase() === "content-type");
  if (json && !hasContentType) headers["Content-Type"] = "application/json";
  return headers;
}
