import type { QueryClient } from "@tanstack/react-query";
import type { MouseEvent } from "react";
import { openInstallation } from "@/features/apps-opening/openInstallation";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { parseInternalLink } from "./internalLinks";

/** A plain click on a link to the client's own screens stays in this window. An app opens beside what is shown. */
export function followInternalLink(event: MouseEvent, href: string, client: QueryClient): void {
  if (event.button !== 0 || event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return;
  const link = parseInternalLink(href);
  if (!link) return;
  event.preventDefault();
  if (link.app) void openInstallation(client, link.app);
  else requestPathOpen(link.path, link.teamId ?? null);
}
