import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useLaterPart } from "@/shared/lib/react/afterStart";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** Without a network it comes later, and the rest of the settings at once. */
const qrCode = { load: () => importWithRetry(() => import("@/shared/ui/QrCode")) };

export function ProfileQrCode({
  link,
  hasLogo,
  className,
}: {
  link: string;
  hasLogo?: boolean;
  className?: string;
}) {
  const { t } = useI18n();
  const QrCode = useLaterPart(qrCode)?.default;
  return (
    // White in both themes: cameras look for dark on light.
    <span className={mergeClassNames("block aspect-square rounded-xl bg-white p-3", className)}>
      {QrCode && <QrCode text={link} label={t("QR-код профиля")} hasLogo={hasLogo} />}
    </span>
  );
}
