import type { Virtualizer } from "@tanstack/react-virtual";
import type { ReactNode } from "react";

interface VirtualThreadRowsProps<Thread> {
  list: Virtualizer<HTMLDivElement, Element>;
  threads: readonly Thread[];
  /** With those that are not loaded yet; -1 when nobody knows. */
  total: number;
  children(thread: Thread): ReactNode;
}

/** The chats that `list` has in view, each in its place. */
export function VirtualThreadRows<Thread extends { id: string }>({
  list,
  threads,
  total,
  children,
}: VirtualThreadRowsProps<Thread>) {
  return (
    <ul className="relative" style={{ height: list.getTotalSize() }}>
      {list.getVirtualItems().map(({ index, key, start }) => {
        const thread = threads[index];
        return (
          thread && (
            <li
              key={key}
              ref={list.measureElement}
              data-index={index}
              data-thread-id={thread.id}
              aria-setsize={total}
              aria-posinset={index + 1}
              className="absolute inset-x-0 top-0"
              style={{ transform: `translateY(${start}px)` }}
            >
              {children(thread)}
            </li>
          )
        );
      })}
    </ul>
  );
}
