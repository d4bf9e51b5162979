import { replaceEqualDeep } from "@tanstack/react-query";
import { useRef } from "react";

/** Items whose content did not change keep their previous object, so that memoised rows don't render again. */
export function useStableList<Item>(list: Item[], keyOf: (item: Item) => string | number): Item[] {
  const last = useRef({ list, stable: list });
  if (last.current.list !== list) {
    last.current = { list, stable: keepUnchanged(last.current.stable, list, keyOf) };
  }
  return last.current.stable;
}

function keepUnchanged<Item>(previous: Item[], next: Item[], keyOf: (item: Item) => string | number): Item[] {
  const previousByKey = new Map(previous.map((item) => [keyOf(item), item]));
  const stable = next.map((item) => replaceEqualDeep(previousByKey.get(keyOf(item)), item));
  const isSame = stable.length === previous.length && stable.every((item, index) => item === previous[index]);
  return isSame ? previous : stable;
}
