/*
 * Shows an app shared by link and offers the one step that fits the reader: get access, open it,
 * try again, or read why it can't be had. The message's tag fills the head until the preview
 * arrives. The preview and the accept request are the only sources of the step: `nextStep` derives
 * it anew on each render, and `drawStep` turns it into a button or text. A successful accept thus
 * changes the button to the opening one without any state kept here.
 */
import { LoaderCircle } from "lucide-react";
import { memo } from "react";
import { accessTypeLabel } from "@/entities/apps/access";
import { useAppsCatalogQuery } from "@/entities/apps/queries";
import type { AppShareCardTag } from "@/entities/apps/shareCards";
import {
  classifyShareLinkError,
  isAlreadyOwnerError,
  type ShareLinkFailure,
  useAcceptShareLink,
  useShareLinkPreview,
} from "@/entities/apps/shareLinks";
import { shareLinkErrorText } from "@/entities/apps/texts";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { AppCardHead } from "./AppCardHead";

interface AppShareLinkCardProps {
  tag: AppShareCardTag;
  onOpened?: (installationId: string) => void;
  className?: string;
}

/**
 * The installation id exists only in the open step, so the opening button can't be drawn without
 * one. Failures carry their own name as the step.
 */
type Step = { is: "loading" | "accept" } | { is: "open"; installationId: string } | { is: ShareLinkFailure };

/** Lets the reader into the app, and opens it. */
export const AppShareLinkCard = memo(function AppShareLinkCard({
  tag,
  onOpened,
  className,
}: AppShareLinkCardProps) {
  const { t } = useI18n();
  const preview = useShareLinkPreview(tag.key);
  const accept = useAcceptShareLink();
  const { data: catalog } = useAppsCatalogQuery();
  const openInstallation = useOpenInstallation();

  const shared = preview.data?.installation;
  const appGlobalId = shared?.appGlobalId ?? tag.appGlobalId;
  // An empty name in the preview also falls back to the tag's.
  const name = shared?.name || tag.name;
  // Unlike the name, a loaded preview decides this alone: a description that is empty there isn't
  // replaced by the older one from the message.
  const description = preview.data ? shared?.description : tag.description;
  const role = preview.data && t("Права: {{role}}", { role: accessTypeLabel(preview.data.role) });

  // `onOpened` is called only when the opening has succeeded.
  async function open(installationId: string) {
    if (await openInstallation(installationId)) onOpened?.(installationId);
  }
  // Repeats the request whose failure is on show. `nextStep` looks at the accept error before the
  // preview, so fetching the preview again wouldn't clear a failed accept.
  function retry() {
    if (accept.isError) accept.mutate(tag.key);
    else void preview.refetch();
  }

  function drawStep(step: Step) {
    switch (step.is) {
      case "loading":
        return <Skeleton className="h-8 w-full rounded-lg max-md:h-touch" />;
      case "accept":
        return (
          <Button
            className="w-full max-md:h-touch"
            disabled={accept.isPending}
            onClick={() => accept.mutate(tag.key)}
          >
            {accept.isPending && <LoaderCircle aria-hidden className="animate-spin" />}
            {t("Получить доступ")}
          </Button>
        );
      case "open":
        return (
          <Button
            variant="secondary"
            className="w-full max-md:h-touch"
            onClick={() => void open(step.installationId)}
          >
            {t("Открыть")}
          </Button>
        );
      case "retryable":
        return (
          <div className="flex items-center justify-between gap-3 text-muted-foreground text-ui">
            {t("Не удалось загрузить")}
            <Button
              size="sm"
              variant="outline"
              className="max-md:h-touch"
              disabled={preview.isFetching || accept.isPending}
              onClick={retry}
            >
              {t("Повторить")}
            </Button>
          </div>
        );
      // The remaining failures can't be cured by trying again, so they get an explanation and no
      // button.
      default:
        return <p className="text-muted-foreground text-ui">{shareLinkErrorText(step.is)}</p>;
    }
  }

  return (
    <div
      data-qlo-app-card=""
      className={mergeClassNames(
        "flex w-full max-w-[400px] flex-col gap-2.5 rounded-xl bg-card p-3",
        className,
      )}
    >
      <AppCardHead
        appId={appGlobalId ?? tag.key}
        avatarUrl={catalog?.find(({ id }) => id === appGlobalId)?.avatarUrl}
        name={name}
        subtitle={[t("Приложение"), role].filter(Boolean).join(" · ")}
        description={description}
        descriptionClassName="line-clamp-3"
      />
      {drawStep(nextStep(preview, accept))}
    </div>
  );
});

/**
 * The order is the rule here: the outcome of accepting comes before the preview, which may still
 * describe the time before access was given. For example, after a successful accept a preview with
 * `hasAccess` false still leads to "open".
 */
function nextStep(
  preview: ReturnType<typeof useShareLinkPreview>,
  accept: ReturnType<typeof useAcceptShareLink>,
): Step {
  const shared = preview.data?.installation;
  if (accept.data) return { is: "open", installationId: accept.data.id };
  if (accept.error) {
    // Whoever owns the app already has nothing to accept, so this error leads to opening it. That
    // needs the id from the preview; without it the error is shown like the others.
    return shared && isAlreadyOwnerError(accept.error)
      ? { is: "open", installationId: shared.id }
      : { is: classifyShareLinkError(accept.error) };
  }
  // Loaded data goes before a preview error, so a later failed refetch doesn't take the button
  // away.
  if (preview.data && shared) {
    if (preview.data.hasAccess) return { is: "open", installationId: shared.id };
    // Access that exists wins over `canAccept`, which matters only to those still outside.
    return { is: preview.data.canAccept ? "accept" : "before_history" };
  }
  return { is: preview.error ? classifyShareLinkError(preview.error) : "loading" };
}
