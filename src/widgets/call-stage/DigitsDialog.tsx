import { useState } from "react";
import type { CallSession } from "@/features/call-session/callSession";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";

const KEYS = [..."123456789*0#"];

interface DigitsDialogProps {
  sendDigits: CallSession["sendDtmf"];
  onClose: () => void;
}

/** The keys of a telephone, for machines that ask for digits. */
export function DigitsDialog({ sendDigits, onClose }: DigitsDialogProps) {
  const { t } = useI18n();
  const [sent, setSent] = useState("");
  const press = async (digit: string) => {
    if (await sendDigits(digit)) setSent((before) => before + digit);
  };
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent
        className="w-70 gap-4"
        onKeyDown={({ key, ctrlKey, metaKey }) => {
          if (KEYS.includes(key) && !ctrlKey && !metaKey) void press(key);
        }}
      >
        <DialogTitle>{t("Набор цифр")}</DialogTitle>
        <output
          aria-label={t("Отправленные цифры")}
          className="h-7 truncate text-center font-medium text-xl tabular-nums [direction:rtl]"
        >
          <bdi dir="ltr">{sent}</bdi>
        </output>
        <div className="grid grid-cols-3 gap-2">
          {KEYS.map((digit) => (
            <Button
              key={digit}
              variant="outline"
              className="h-12 rounded-xl text-lg"
              onClick={() => void press(digit)}
            >
              {digit}
            </Button>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  );
}
