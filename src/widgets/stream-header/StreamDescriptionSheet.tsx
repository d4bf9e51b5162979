import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import StreamDescription from "./StreamDescription";

interface StreamDescriptionSheetProps {
  teamId: string;
  streamId: string;
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** For phones, where the page has room for the chats alone. */
export default function StreamDescriptionSheet({
  open,
  onOpenChange,
  ...stream
}: StreamDescriptionSheetProps) {
  const { t } = useI18n();
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className="h-[90dvh] gap-0 overflow-hidden rounded-t-2xl">
        <SheetTitle className="border-b px-6 py-3.5">{t("Описание и участники")}</SheetTitle>
        <div className="min-h-0 flex-1">
          <StreamDescription {...stream} />
        </div>
      </SheetContent>
    </Sheet>
  );
}
