import { useSyncExternalStore } from "react";
import { currentLanguage, i18n, translate } from "./translate";

const readState = () => ({ lang: currentLanguage(), language: currentLanguage(), t: translate });

let state = readState();
const subscribers = new Set<() => void>();

function refresh() {
  // A `t` of its own for every version, so that memos which depend on it run again.
  state = { ...readState(), t: (key, values) => translate(key, values) };
  for (const notify of subscribers) notify();
}

i18n.on("languageChanged", refresh);
i18n.store.on("added", refresh);

function subscribe(notify: () => void) {
  subscribers.add(notify);
  return () => {
    subscribers.delete(notify);
  };
}

/** Components that call it render again when the language or a dictionary changes. */
export const useI18n = () => useSyncExternalStore(subscribe, () => state);
