import { useState } from "react";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";

/** By stream id, for all workspaces. */
const KEY = "ui.sidebar.unreadCollapsed";

const readCollapsed = () => asRecord(readLocalJson(KEY)) ?? {};

/** Whether the chats below a stream are folded away, also after a reload. */
export function useStreamCollapse(streamId: string): [isCollapsed: boolean, toggle: () => void] {
  const [isCollapsed, setCollapsed] = useState(() => readCollapsed()[streamId] === true);
  const toggle = () => {
    setCollapsed(!isCollapsed);
    writeLocalJson(KEY, { ...readCollapsed(), [streamId]: !isCollapsed });
  };
  return [isCollapsed, toggle];
}
