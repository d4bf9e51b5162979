import { useRef } from "react";
import { useUserBlocks, useUserProfileQuery } from "@/entities/users/queries";
import type { BlockedUserRow } from "@/entities/users/records";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { useSetUserBlocked } from "./useSetUserBlocked";

export function BlockedUsersList() {
  const { t } = useI18n();
  const { blocks, isError, refetch } = useUserBlocks();
  const list = useRef<HTMLElement>(null);

  if (!blocks && isError) {
    return (
      <LoadErrorState
        title={t("Не удалось загрузить список")}
        description={t("Проверьте соединение и попробуйте ещё раз")}
        onRetry={() => void refetch()}
      />
    );
  }
  if (!blocks) return <BlockedUsersSkeleton />;
  return (
    <section ref={list} tabIndex={-1} aria-label={t("Заблокированные пользователи")} className="outline-none">
      {blocks.length === 0 && (
        <p className="px-1 py-3 text-muted-foreground text-sm">{t("Вы никого не заблокировали")}</p>
      )}
      <ul>
        {blocks.map((row) => (
          // The row goes with its button: whoever uses the keyboard goes on from the list.
          <BlockedUser key={row.userId} row={row} onUnblock={() => list.current?.focus()} />
        ))}
      </ul>
    </section>
  );
}

function BlockedUser({ row, onUnblock }: { row: BlockedUserRow; onUnblock: () => void }) {
  const { t } = useI18n();
  const { setBlocked, isPending } = useSetUserBlocked();
  const { profile } = useUserProfileQuery(row.userId, { enabled: !row.name });
  const name = row.name || profile?.name || t("Пользователь");
  return (
    <li className="flex items-center gap-3 px-1 py-2">
      <Avatar name={name} src={row.avatarUrl ?? profile?.avatarUrl} size="lg" />
      <span className="min-w-0 flex-1">
        <bdi className="block truncate font-medium text-sm">{name}</bdi>
        {row.createdAt !== null && (
          <span className="block text-muted-foreground text-xs">
            {t("Заблокирован {{date}}", {
              date: formatDate(row.createdAt, { day: "numeric", month: "long", year: "numeric" }),
            })}
          </span>
        )}
      </span>
      <Button
        variant="outline"
        size="sm"
        disabled={isPending}
        aria-busy={isPending}
        aria-label={t("Разблокировать: {{name}}", { name })}
        className="max-md:h-touch"
        onClick={() => {
          void setBlocked({ userId: row.userId, blocked: false });
          onUnblock();
        }}
      >
        {t("Разблокировать")}
      </Button>
    </li>
  );
}

function BlockedUsersSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка списка заблокированных")}>
      {["w-36", "w-24", "w-36"].map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <div key={index} className="flex items-center gap-3 px-1 py-2">
          <Skeleton className="size-10 rounded-full" />
          <div className="min-w-0 flex-1">
            <SkeletonLine className={width} />
            <SkeletonLine size="xs" className="w-28" />
          </div>
          <Skeleton className="h-7 w-28 rounded-md" />
        </div>
      ))}
    </SkeletonRegion>
  );
}
