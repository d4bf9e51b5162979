import { Bell } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";
import { StreamNotifications } from "./StreamNotifications";

interface StreamNotificationsDialogProps {
  teamId: string;
  streamId: string;
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** For phones. */
export default function StreamNotificationsDialog({
  open,
  onOpenChange,
  ...stream
}: StreamNotificationsDialogProps) {
  const { t } = useI18n();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="gap-3">
        <DialogTitle className="flex items-center gap-2">
          <Bell aria-hidden className="size-4 text-muted-foreground" />
          {t("Уведомления команды")}
        </DialogTitle>
        <div>
          <StreamNotifications {...stream} />
        </div>
      </DialogContent>
    </Dialog>
  );
}
