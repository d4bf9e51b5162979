import { Suspense } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const QrCode = lazyWithRetry(() => import("@/shared/ui/QrCode"));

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
  return (
    // White in both themes: cameras look for dark on light.
    <span className={mergeClassNames("block aspect-square rounded-xl bg-white p-3", className)}>
      <Suspense>
        <QrCode text={link} label={t("QR-код профиля")} hasLogo={hasLogo} />
      </Suspense>
    </span>
  );
}
