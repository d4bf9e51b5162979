/*
 * Shows the viewer's photo and name side by side, both read and saved through useProfileSettings,
 * with the caller's children under the name. While the profile is loading or has failed, a
 * skeleton or an error with a retry takes the place of the whole section, so the children aren't
 * mounted then either.
 */
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { NameField } from "./NameField";
import { PhotoField } from "./PhotoField";
import { useProfileSettings } from "./useProfileSettings";

const LAYOUT_CLASS = "flex items-center gap-5 max-md:flex-col max-md:text-center";

/** Who the viewer is for others. `children` stand under the name. */
export function IdentitySection({ children }: { children?: ReactNode }) {
  const { t } = useI18n();
  const { name, avatarUrl, isLoading, isError, retry, saveName, saveAvatar } = useProfileSettings();
  // Checked before isLoading, so if both flags are set the error and its retry button win over the
  // skeleton.
  if (isError) {
    return (
      <LoadErrorState
        title={t("Не удалось загрузить профиль")}
        description={t("Проверьте соединение и попробуйте ещё раз")}
        onRetry={retry}
      />
    );
  }
  // The skeleton shares LAYOUT_CLASS with the real section, so both keep the same arrangement.
  if (isLoading) {
    return (
      <SkeletonRegion label={t("Загрузка профиля")} className={LAYOUT_CLASS}>
        <Skeleton className="size-28 rounded-full" />
        <SkeletonLine size="2xl" className="w-44" />
      </SkeletonRegion>
    );
  }
  return (
    <section aria-label={t("Личность")} className={LAYOUT_CLASS}>
      <PhotoField name={name} avatarUrl={avatarUrl} onSave={saveAvatar} />
      <div className="flex min-w-0 flex-col max-md:w-full max-md:items-center">
        <NameField name={name} onSave={saveName} />
        {children}
      </div>
    </section>
  );
}
