import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { type Choice, isChosen, toggleChoice } from "@/features/choose-people/choices";
import { StatusDot } from "@/features/thread-fields/StatusDot";
import { toDateInputValue } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ChatPickerSkeleton } from "@/shared/ui/pickers/ChatPickerSkeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import type { NewStreamChatForm } from "./useNewStreamChatForm";

interface PanelProps {
  form: NewStreamChatForm;
  onDone: () => void;
}

function StatusPanel({ form, onDone }: PanelProps) {
  return form.statuses?.map(({ id, name, color }) => (
    <PanelRow
      key={id}
      mark={<StatusDot color={color} className="size-2.5" />}
      isChosen={id === form.status?.id}
      onClick={() => {
        form.setStatusId(id);
        onDone();
      }}
    >
      {name}
    </PanelRow>
  ));
}

function ResponsiblePanel({ form, onDone }: PanelProps) {
  const { t } = useI18n();
  const choose = (id: string | null) => {
    form.setResponsibleId(id);
    onDone();
  };
  return (
    <>
      <PeopleSkeleton label={form.loadingText} />
      <PanelRow isChosen={!form.responsible} onClick={() => choose(null)}>
        {t("Не назначен")}
      </PanelRow>
      {form.candidates.map((person) => (
        <PersonRow
          key={person.id}
          person={person}
          isChosen={person.id === form.responsible?.id}
          onClick={() => choose(person.id)}
        />
      ))}
    </>
  );
}

function ParticipantsPanel({ form: { candidates, viewerId, loadingText, ...form } }: PanelProps) {
  const { t } = useI18n();
  const others = candidates.filter(({ id }) => id !== viewerId);
  return (
    <>
      <PeopleSkeleton label={loadingText} />
      {others.length === 0 && !loadingText && (
        <p className="px-3 py-2 text-muted-foreground">{t("В команде больше никого нет")}</p>
      )}
      {others.map((person) => (
        <PersonRow
          key={person.id}
          person={person}
          isTick
          isChosen={isChosen(form.participants, person)}
          onClick={() => form.setParticipants((known) => toggleChoice(known, person))}
        />
      ))}
    </>
  );
}

function DeadlinePanel({ form, onDone }: PanelProps) {
  const { t } = useI18n();
  return (
    <div className="flex gap-2 px-3 py-1">
      <Input
        type="date"
        aria-label={t("Дедлайн")}
        value={toDateInputValue(form.deadline)}
        onChange={({ target }) => form.setDeadlineDay(target.value)}
        className="h-touch flex-1"
      />
      {form.deadline !== null && (
        <Button
          variant="ghost"
          size="lg"
          onClick={() => {
            form.setDeadlineDay("");
            onDone();
          }}
        >
          {t("Убрать")}
        </Button>
      )}
    </div>
  );
}

export const PROPERTY_PANELS = {
  status: StatusPanel,
  responsible: ResponsiblePanel,
  participants: ParticipantsPanel,
  deadline: DeadlinePanel,
};

const PeopleSkeleton = ({ label }: { label: string | undefined }) =>
  label && (
    <SkeletonRegion label={label}>
      <ChatPickerSkeleton />
    </SkeletonRegion>
  );

interface RowProps {
  isChosen: boolean;
  /** One of several that may be chosen. */
  isTick?: boolean;
  onClick: () => void;
}

const PersonRow = ({ person: { name, note }, ...row }: RowProps & { person: Choice }) => (
  <PanelRow {...row} mark={<Avatar name={name || "?"} size="sm" />}>
    {name}
    {note && <span className="text-muted-foreground"> · {note}</span>}
  </PanelRow>
);

function PanelRow({
  isChosen,
  isTick = false,
  mark,
  children,
  onClick,
}: RowProps & { mark?: ReactNode; children: ReactNode }) {
  return (
    <button
      type="button"
      {...(isTick ? { role: "checkbox", "aria-checked": isChosen } : { "aria-current": isChosen })}
      onClick={onClick}
      className="flex min-h-12 w-full items-center gap-3 rounded-xl px-3 text-start text-base outline-none [contain-intrinsic-size:auto_48px] [content-visibility:auto] focus-visible:focus-ring-inside active:bg-accent"
    >
      {mark}
      <span className="min-w-0 flex-1 truncate">{children}</span>
      <span
        className={mergeClassNames(
          "flex size-5 shrink-0 items-center justify-center rounded-full text-primary",
          isTick && "border border-input",
          isTick && isChosen && "border-transparent bg-primary text-primary-foreground",
        )}
      >
        {isChosen && <Check aria-hidden className={isTick ? "size-3.5 [stroke-width:2.5]" : "size-5"} />}
      </span>
    </button>
  );
}
