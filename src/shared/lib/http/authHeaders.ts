export function buildAuthHeaders({
  token,
  json = false,
  teamId,
}: {
  token?: string | null;
  json?: boolean;
  teamId?: string | null;
}): Record<string, string> {
  const headers: Record<string, string> = {};
  if (token) headers.Authorization = `Bearer ${token}`;
  if (teamId !== null && teamId !== undefined && teamId !== "") headers["x-team-id"] = String(teamId);
  if (json) headers["Content-Type"] = "application/json";
  return headers;
}
