import { PhoneOff } from "lucide-react";
import { useState } from "react";
import { type CalledThread, callKey, useCallStore } from "@/entities/calls/store";
import { closePhoneCall, usePhoneCallStore } from "@/features/call-session/phoneCall";
import { useAfterCall } from "@/features/call-session/useAfterCall";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { Sheet, SheetContent } from "@/shared/ui/Sheet";

/** In place of a call that can't be drawn. It goes on, so there must be a way out of it. */
export function PhoneCallCrash({ place }: { place: CalledThread }) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(true);
  const isConnected = useCallStore(({ calls }) => calls[callKey(place)]?.isConnected ?? false);
  const close = () => closePhoneCall(place);
  useAfterCall(place, isConnected, { onLost: close, onOver: close });

  const leave = async () => {
    await usePhoneCallStore.getState().session?.leaveCall();
    close();
  };
  return (
    <Sheet open={isOpen} onOpenChange={setOpen}>
      <SheetContent side="bottom" showCloseButton={false} aria-label={t("call.crash.title")}>
        <EmptyState
          icon={PhoneOff}
          title={t("call.crash.title")}
          description={t("call.crash.description")}
          action={
            <Button variant="destructive" className="h-touch" onClick={() => void leave()}>
              {t("call.leave")}
            </Button>
          }
        />
      </SheetContent>
    </Sheet>
  );
}
