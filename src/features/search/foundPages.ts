import { useLayoutEffect } from "react";
import { useLocation, useNavigate } from "react-router";
import { create } from "zustand";
import { inWorkspace } from "@/entities/teams/workspaceEntry";
import { useMobileSidebar } from "@/features/workspace-panes/MobileSidebarProvider";
import { offers } from "@/shared/config/contours";
import { homePath } from "@/shared/lib/routes/paths";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";
import { asRecord } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { type Parsed, record, text } from "@/shared/lib/wire/record";
import { useTeamSearchStore, useTypedQueryText } from "./teamSearchStore";

const STORAGE_KEY = "qlo.foundPages";

type Search = Parsed<typeof parseSearch>;
const parseSearch = record({ teamId: text("teamId"), query: text("query") });

/** What a phone has looked for when it opened a page, by the page's entry in the browser's history. */
const useFoundPages = create<Record<string, unknown>>()(
  () => asRecord(parseJson(readTab(STORAGE_KEY))) ?? {},
);

registerResetStep(() => {
  useFoundPages.setState({}, true);
  removeTab(STORAGE_KEY);
});

function noteFoundPage(search: Search): void {
  useFoundPages.setState({ [history.state?.key]: search });
  writeTab(STORAGE_KEY, JSON.stringify(useFoundPages.getState()));
}

/** For what shows results on a phone, where the page that is opened takes their place. */
export function useNoteFoundPages(teamId: string | null): void {
  const query = useTypedQueryText(teamId).trim();
  const { key } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useLayoutEffect(() => {
    if (!teamId || !query) return;
    const openedAt = history.state?.idx;
    return () => {
      if (history.state?.idx > openedAt) noteFoundPage({ teamId, query });
    };
  }, [key, teamId, query]);
}

/** Leads from a page to the results among which it was found. Null for all other pages. */
export function useWayBackToResults(): (() => void) | null {
  const navigate = useNavigate();
  const { setOpen } = useMobileSidebar();
  const { key } = useLocation();
  const search = parseSearch(useFoundPages((pages) => pages[key]));
  if (!search) return null;
  return async () => {
    const { teamId, query } = search;
    const hasDrawer = offers("workspaces");
    await (hasDrawer ? navigate(homePath(), { replace: true, state: inWorkspace(teamId) }) : navigate(-1));
    // After a reload nothing is typed there.
    useTeamSearchStore.getState().setQuery(teamId, query);
    setOpen(hasDrawer);
  };
}
