import { Calendar, UserRound, UsersRound, X } from "lucide-react";
import { type ReactNode, type RefObject, useRef, useState } from "react";
import { StatusDot } from "@/features/thread-fields/StatusDot";
import { formatDayMonthYear } from "@/shared/lib/format/dates";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useSwipeDown } from "@/shared/lib/gestures/useSwipeDown";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useCloseOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { PROPERTY_PANELS } from "./propertyPanels";
import { MAX_TITLE_LENGTH, type NewStreamChatFormProps, useNewStreamChatForm } from "./useNewStreamChatForm";

/** A new chat of a stream on phones. */
export function NewStreamChatSheet(props: NewStreamChatFormProps) {
  const titleField = useRef<HTMLInputElement>(null);
  const { offset, handlers } = useSwipeDown(props.onClose);
  return (
    <SheetContent
      side="bottom"
      showCloseButton={false}
      initialFocus={titleField}
      className="max-h-[92dvh] rounded-t-2xl"
      style={offset ? { translate: `0 ${offset}px`, transition: "none" } : undefined}
    >
      <SheetForm {...props} titleField={titleField} swipe={handlers} />
    </SheetContent>
  );
}

type Property = keyof typeof PROPERTY_PANELS;

interface SheetFormProps extends NewStreamChatFormProps {
  titleField: RefObject<HTMLInputElement | null>;
  swipe: ReturnType<typeof useSwipeDown>["handlers"];
}

/** Each property is a chip that unfolds its panel, one at a time. */
function SheetForm({ titleField, swipe, ...props }: SheetFormProps) {
  const { t } = useI18n();
  const { isCreating, onClose } = props;
  const form = useNewStreamChatForm(props);
  const { status, responsible, participants, deadline } = form;
  const [unfolded, setUnfolded] = useState<Property | null>(null);
  const fold = () => setUnfolded(null);
  useCloseOnBack(unfolded !== null, fold);
  const Panel = unfolded && PROPERTY_PANELS[unfolded];
  const unfolds = (property: Property) => ({
    isUnfolded: unfolded === property,
    onClick: () => setUnfolded(unfolded === property ? null : property),
  });

  return (
    <form onSubmit={form.submit} className="flex min-h-0 flex-col">
      <fieldset disabled={isCreating} className="contents">
        {/* A slip of the finger must not throw away what was entered. */}
        <header className="touch-none pt-2" {...(form.isBegun ? undefined : swipe)}>
          <span aria-hidden className="mx-auto block h-1 w-9 rounded-full bg-input" />
          <div className="flex h-12 items-center justify-between ps-4 pe-1">
            <SheetTitle className="font-semibold text-lg">{t("Новый чат")}</SheetTitle>
            <Button
              variant="ghost"
              size="icon"
              aria-label={t("Закрыть")}
              className="size-touch"
              onClick={onClose}
            >
              <X aria-hidden className="size-5 text-muted-foreground" />
            </Button>
          </div>
        </header>
        <div className="px-4 pt-1">
          <Input
            ref={titleField}
            value={form.title}
            maxLength={MAX_TITLE_LENGTH}
            placeholder={t("Заголовок чата")}
            aria-label={t("Заголовок чата")}
            className="h-touch"
            onChange={({ target }) => form.setTitle(target.value)}
          />
        </div>
        <div className="flex flex-wrap gap-2 px-4 py-3">
          <PropertyChip
            {...unfolds("status")}
            label={t("Статус")}
            value={status?.name}
            disabled={!status}
            mark={status && <StatusDot color={status.color} />}
          />
          <PropertyChip
            {...unfolds("responsible")}
            label={t("Ответственный")}
            value={responsible?.name ?? t("Не назначен")}
            mark={<UserRound aria-hidden className="size-3.5" />}
          />
          <PropertyChip
            {...unfolds("participants")}
            label={t("Участники")}
            value={participants.length ? t("{{count}} участник", { count: participants.length }) : undefined}
            mark={<UsersRound aria-hidden className="size-3.5" />}
          />
          <PropertyChip
            {...unfolds("deadline")}
            label={t("Дедлайн")}
            value={deadline === null ? t("Без дедлайна") : formatDayMonthYear(deadline)}
            mark={<Calendar aria-hidden className="size-3.5" />}
          />
        </div>
        {Panel && (
          <div className="min-h-0 overflow-y-auto px-1 pb-2">
            <Panel form={form} onDone={fold} />
          </div>
        )}
        <footer className="border-t px-4 pt-3 pb-[max(1.25rem,env(safe-area-inset-bottom))]">
          <Button type="submit" size="lg" className="w-full" disabled={!form.isTitled}>
            {isCreating ? t("Создаём…") : t("Создать чат")}
          </Button>
        </footer>
      </fieldset>
    </form>
  );
}

interface PropertyChipProps {
  label: string;
  /** Nothing chosen reads as the label. */
  value: string | undefined;
  mark: ReactNode;
  isUnfolded: boolean;
  disabled?: boolean;
  onClick: () => void;
}

function PropertyChip({ label, value, mark, isUnfolded, disabled, onClick }: PropertyChipProps) {
  return (
    <button
      type="button"
      aria-label={value && `${label}: ${value}`}
      aria-expanded={isUnfolded}
      disabled={disabled}
      onClick={(event) => {
        // The panel moves the chip away, and its first rows come under the finger.
        ignoreSecondPress(event);
        onClick();
      }}
      className="relative flex h-9 max-w-full items-center gap-1.5 rounded-full border px-3 font-medium text-ui outline-none after:absolute after:-inset-y-1 after:inset-x-0 focus-visible:focus-ring disabled:opacity-45 aria-expanded:border-transparent aria-expanded:bg-primary-soft aria-expanded:text-primary"
    >
      {mark}
      <span className="truncate">{value ?? label}</span>
    </button>
  );
}
