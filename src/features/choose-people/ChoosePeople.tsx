import { useNewcomers } from "@/entities/team-overview/useNewcomers";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { OptionList, type OptionListProps } from "./OptionList";
import { WriteOrTickList, type WriteOrTickListProps } from "./WriteOrTickList";

/**
 * The one list from which people are chosen, with its search field. `one` and `many` fill a popover, `writeOrTick` a
 * dialog, which has buttons of its own.
 */
export function ChoosePeople(props: OptionListProps | WriteOrTickListProps) {
  useNewcomers(useActiveWorkspaceId());
  return props.mode === "writeOrTick" ? <WriteOrTickList {...props} /> : <OptionList {...props} />;
}
