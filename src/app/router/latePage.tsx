import { type ComponentType, createElement } from "react";
import { doesSiteAnswer } from "@/shared/lib/platform/doesSiteAnswer";
import { type LaterPart, loadAfterStart, useLaterPart } from "@/shared/lib/react/afterStart";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";

type Page = LaterPart<{ default: ComponentType }>;
type LoadPage = Page["load"];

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
  return page ? createElement(page.default) : <OfflineNotice className="h-full" />;
}
