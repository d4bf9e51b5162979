import { Phone } from "lucide-react";
import { useStartCall } from "@/features/call-session/useStartCall";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SheetMenuItem } from "@/shared/ui/SheetMenuItem";

/** Stands in the menu of the send button on phones. */
export default function CallMenuButton() {
  const { t } = useI18n();
  const call = useStartCall();
  return (
    call?.canStart && (
      <SheetMenuItem icon={Phone} label={t("Звонок")} disabled={call.isLive} onClick={call.start} />
    )
  );
}
