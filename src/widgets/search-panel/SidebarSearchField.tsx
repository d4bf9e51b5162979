import { useSearchPanelStore } from "@/features/search/searchPanelStore";
import { SearchField } from "./SearchField";

/** Above the list, which stays: what is found lies over the page. */
export default function SidebarSearchField({ teamId }: { teamId: string }) {
  return <SearchField teamId={teamId} onClose={useSearchPanelStore.getState().closeSearch} />;
}
