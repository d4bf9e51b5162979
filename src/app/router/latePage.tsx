import { type ComponentType, createElement, useEffect, useReducer } from "react";
import { doesSiteAnswer } from "@/shared/lib/platform/doesSiteAnswer";
import { type LaterPart, loadAfterStart, useLaterPart } from "@/shared/lib/react/afterStart";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";

type Page = LaterPart<{ default: ComponentType }>;
type LoadPage = Page["load"];

const RETRY_MS = 3000;

/** One that few ever open. */
export const page = (load: LoadPage) => pageOf({ load: () => importWithRetry(load) });

/** One that is a click away from the list of chats: it must open also when the network has gone meanwhile. */
export const nearPage = (load: LoadPage) => pageOf(loadAfterStart(load));

function pageOf(part: Page) {
  return async () => {
    try {
      return { Component: (await part.load()).default };
    } catch (error) {
      // On a site that answers it is missing for another reason.
      if (await doesSiteAnswer()) throw error;
      return { element: <PageToCome part={part} /> };
    }
  };
}

/** Stands in the page's place, beside everything that is there, until the page can be loaded. */
function PageToCome({ part }: { part: Page }) {
  const page = useLaterPart(part);
  // Which tries again with each drawing. Not every line that comes back is told by the browser.
  const [, tryAgain] = useReducer((tries: number) => tries + 1, 0);
  useEffect(() => {
    if (page) return;
    const timer = setInterval(tryAgain, RETRY_MS);
    return () => clearInterval(timer);
  }, [page]);
  return page ? createElement(page.default) : <OfflineNotice className="h-full" />;
}
