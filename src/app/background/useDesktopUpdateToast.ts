import { useEffect } from "react";
import {
  announcementKey,
  type DesktopUpdateState,
  downloadDesktopUpdate,
  getDesktopUpdateState,
  hasDesktopUpdates,
  installDesktopUpdate,
  pickUpdateAnnouncement,
  subscribeDesktopUpdateState,
} from "@/shared/lib/desktop/updates";
import { isDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

// As long as the page: who closed a toast doesn't want to see it again.
const announced = new Set<string>();
let downloadOffer: string | number | null = null;

/** Tells of each new version of the application once. */
export function useDesktopUpdateToast(): void {
  useEffect(() => {
    if (!hasDesktopUpdates() || isDetachedWindow()) return;
    let isHere = true;
    void getDesktopUpdateState().then((state) => isHere && state && announce(state));
    const stop = subscribeDesktopUpdateState(announce);
    return () => {
      isHere = false;
      stop();
    };
  }, []);
}

function announce(state: DesktopUpdateState): void {
  const news = pickUpdateAnnouncement(state, announced);
  if (!news) return;
  announced.add(announcementKey(news));
  const offer = (label: string, onClick: () => void) =>
    appToast.withAction(
      "info",
      translate("Доступна новая версия Quillo {{version}}", { version: news.version }),
      {
        duration: Number.POSITIVE_INFINITY,
        action: { label, onClick },
      },
    );
  if (news.kind === "available") {
    downloadOffer = offer(translate("Скачать"), () => void downloadDesktopUpdate());
    return;
  }
  if (downloadOffer !== null) appToast.dismiss(downloadOffer);
  downloadOffer = null;
  offer(translate("Перезапустить и обновить"), () => void installDesktopUpdate());
}
