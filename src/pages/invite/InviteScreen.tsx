import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { homePath } from "@/shared/lib/routes/paths";
import { Button } from "@/shared/ui/Button";
import { ProductWordmark } from "@/shared/ui/ProductWordmark";

/** What an invitation came to: a text under the wordmark, and the ways on. */
export function InviteScreen({ text, actions }: { text: string; actions?: ReactNode }) {
  return (
    <div className="flex h-full flex-col items-center justify-center gap-5 px-6 text-center">
      <ProductWordmark size="lg" />
      <p role={actions ? "alert" : "status"} className="max-w-96 text-muted-foreground">
        {text}
      </p>
      {actions && <div className="flex flex-wrap justify-center gap-2">{actions}</div>}
    </div>
  );
}

export function FailedInvite({
  text,
  onRetry,
  canSignIn = true,
}: {
  text: string;
  onRetry?: () => void;
  /** Another account may be the invited one. */
  canSignIn?: boolean;
}) {
  const { t } = useI18n();
  const navigate = useNavigate();
  return (
    <InviteScreen
      text={text}
      actions={
        <>
          {onRetry && <Button onClick={onRetry}>{t("Повторить")}</Button>}
          {canSignIn && (
            <Button variant="outline" onClick={() => void navigate("/login")}>
              {t("Войти")}
            </Button>
          )}
          <Button variant={onRetry ? "outline" : "default"} onClick={() => void navigate(homePath())}>
            {t("На главную")}
          </Button>
        </>
      }
    />
  );
}
