import { useEffect, useState } from "react";
import { getDesktopBridge } from "./bridge";
import type { DesktopApi } from "./contract";

/** Whether the system starts the application when the user logs in. */
export function useLoginItem() {
  const [isOn, setIsOn] = useState<boolean | null>(null);
  const [isBusy, setIsBusy] = useState(false);

  useEffect(() => {
    const read = () => void ask((item) => item.get()).then(setIsOn);
    read();
    // It may have been changed in the tray, or in the system's settings.
    window.addEventListener("focus", read);
    return () => window.removeEventListener("focus", read);
  }, []);

  return {
    isSupported: Boolean(getDesktopBridge()?.loginItem),
    /** Null: nobody knows. */
    isOn,
    isBusy,
    async set(wanted: boolean) {
      if (isBusy) return;
      setIsBusy(true);
      setIsOn(wanted);
      // The system may refuse, and then says so.
      const answer = await ask((item) => item.set(wanted));
      setIsOn(answer ?? isOn);
      setIsBusy(false);
    },
  };
}

async function ask(question: (item: DesktopApi["loginItem"]) => Promise<unknown>): Promise<boolean | null> {
  const item = getDesktopBridge()?.loginItem;
  try {
    return item ? (await question(item)) === true : null;
  } catch {
    return null;
  }
}
