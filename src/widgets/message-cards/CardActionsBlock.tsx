/*
 * Draws a card's row of buttons and routes each press to an app screen, a link, a confirmation
 * dialog or an answer. The press handler picks the route by the item's fields, and an item that
 * asks for confirmation is parked in state until the dialog is accepted. Links go through a hook
 * that chooses between the card host, the router and a new window. What counts as pending, chosen
 * or locked comes from the shared card state.
 */
import { Check, LoaderCircle } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { parseAppDeepLink } from "@/entities/apps/appDeepLink";
import { useLastGiven } from "@/shared/lib/react/useLastGiven";
import { installedAppScreenPath } from "@/shared/lib/routes/appScreens";
import { isSafeRedirectPath, parseUrl } from "@/shared/lib/safeUrl";
import { Button } from "@/shared/ui/Button";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useCardHost } from "./cardHost";
import { OWN_GESTURES } from "./cardLooks";
import type { BlockOf, CardBlockProps } from "./cardState";

type Item = BlockOf<"actions">["items"][number];
type AnswerItem = Extract<Item, { open?: undefined }>;

const VARIANTS = { primary: "default", plain: "secondary", destructive: "destructive" } as const;

export function CardActionsBlock({ block: { items }, index, card }: CardBlockProps<"actions">) {
  const { answer, isLocked, pendingId, choice, openOwnScreen } = card;
  const [asked, setAsked] = useState<AnswerItem | null>(null);
  const question = useLastGiven(asked);
  const openLink = useCardLink();

  // Both the direct press and the confirmed one end here, so the lock is checked again after the
  // dialog, during which the card may have become locked. Field values go along only when the item
  // has `submit` set.
  function run({ id, submit }: AnswerItem) {
    if (id && !isLocked) answer?.({ kind: "action", blockIndex: index, id }, submit && card.readFields());
  }
  // The order decides: an item with both `url` and `confirm` opens its link without a question.
  function press(item: Item) {
    if (item.open) openOwnScreen?.(item.open);
    else if (item.url) openLink(item.url);
    else if (item.confirm) setAsked(item);
    else run(item);
  }

  return (
    <div className="flex flex-wrap gap-1.5" {...OWN_GESTURES}>
      {items.map((item, at) => {
        if (item.open && !openOwnScreen) return null;
        const id = item.open ? undefined : item.id;
        // A link stays enabled on a locked card, or on one without `answer`, even if it has an id.
        const isLink = !item.open && item.url !== undefined;
        // Without the first check, items with no id would match an undefined `pendingId` and all
        // spin.
        const isPending = id !== undefined && id === pendingId;
        const isOwnChoice = choice?.kind === "action" && choice.blockIndex === index && choice.id === id;
        const isSelected = !item.open && (item.selected || isOwnChoice);
        return (
          <Button
            // biome-ignore lint/suspicious/noArrayIndexKey: not every item has an id
            key={at}
            size="sm"
            variant={VARIANTS[item.style]}
            aria-pressed={id ? isSelected === true : undefined}
            disabled={Boolean(id) && !isLink && (!answer || isLocked)}
            className={mergeClassNames(
              "h-auto min-h-7 max-w-full whitespace-normal py-1 wrap-anywhere max-md:min-h-touch",
              isSelected && "ring-2 ring-primary/40",
              isPending && "disabled:opacity-100",
            )}
            onClick={() => press(item)}
          >
            {isPending ? (
              <LoaderCircle aria-hidden className="animate-spin" />
            ) : (
              isSelected && <Check aria-hidden />
            )}
            {item.title}
          </Button>
        );
      })}
      <ConfirmDialog
        isOpen={asked !== null}
        title={question?.confirm ?? ""}
        confirmLabel={question?.title}
        isDestructive={question?.style === "destructive"}
        onConfirm={() => {
          // `asked` still holds the item below, since setting state doesn't change the variable of
          // this render.
          setAsked(null);
          if (asked) run(asked);
        }}
        onCancel={() => setAsked(null)}
      />
    </div>
  );
}

/** Screens of apps and pages of this client open in place, all else in a window of its own. */
function useCardLink(): (address: string) => void {
  const navigate = useNavigate();
  const { openAppScreen } = useCardHost();
  return (address) => {
    const app = parseAppDeepLink(address);
    const url = parseUrl(address);
    if (app && openAppScreen) openAppScreen(app.installationId, app.screen);
    else if (app) void navigate(installedAppScreenPath(app.installationId, app.screen));
    else if (url?.host === location.host) {
      // Keeps only the part after the host, such as "/chats?tab=2#last", so the router can go
      // there without a reload. A path that fails the check opens nothing, not even a window.
      const path = url.pathname + url.search + url.hash;
      if (isSafeRedirectPath(path)) void navigate(path);
    } else if (url) window.open(url.href, "_blank", "noopener,noreferrer");
  };
}
