/*
 * Lists the chat's number, status, start date, deadline and custom fields as rows of one section.
 * The number and the deadline need a permission to show, the start date a fitting field, and a
 * change is offered just where its callback exists. Status and dates are edited in one of two
 * ways: in a popover behind the pencil, or, in the mobile layout, in a sheet opened by pressing
 * the value. Both date rows share DateRow for that.
 */
import { Calendar, CalendarPlus, CircleDot, Hash } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useStreamCustomFields } from "@/entities/streams/queries";
import { isStartDateField, parseStartDateValue } from "@/entities/streams/startDateField";
import { statusBadgeTint } from "@/entities/streams/statusTints";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { formatDateTimeFull } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { appToast } from "@/shared/lib/toast";
import { Badge } from "@/shared/ui/Badge";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { CustomFieldRows } from "./CustomFieldRows";
import { DateTimeEditor } from "./DateTimeEditor";
import { DeadlineSheet } from "./DeadlineSheet";
import { FieldRow } from "./FieldRow";
import { MoveToStatusSheet } from "./MoveToStatusSheet";
import { StatusDot } from "./StatusDot";
import { DEADLINE_TONE_CLASS, useThreadFields } from "./useThreadFields";

/** What a stream knows of the open chat: number, status, dates, and the fields that it gives its chats itself. */
export function StreamFieldsBlock() {
  return (
    <section className="flex flex-col">
      <NumberRow />
      <StatusRow />
      <StartDateRow />
      <DeadlineRow />
      <CustomFieldRows />
    </section>
  );
}

function NumberRow() {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  const permissions = useThreadPermissions();
  // The hooks run before this return, so their order is the same whether or not the number may be
  // seen.
  if (!permissions.canViewThreadNumber) return null;
  // Puts exactly one # in front: "12" and "#12" both give #12, and a missing or empty number shows
  // as a dash after it.
  const number = `#${thread.number?.replace(/^#/, "") || "—"}`;
  const copy = async () => {
    // The message waits for the answer, so a copy that reports failure shows none here.
    if (await copyTextToClipboard(number)) appToast.success(t("{{number}} скопирован", { number }));
  };
  return (
    <FieldRow icon={<Hash aria-hidden />} label={t("Номер")}>
      <button
        type="button"
        onClick={() => void copy()}
        className="rounded-sm font-mono text-xs outline-none hover:text-primary focus-visible:focus-ring"
      >
        {number}
      </button>
    </FieldRow>
  );
}

function StatusRow() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { title, status, statuses, changeStatus } = useThreadFields();
  const [isOpen, setOpen] = useState(false);
  const badge = (
    <Badge className="min-w-0 text-foreground" style={{ backgroundColor: statusBadgeTint(status?.color) }}>
      <StatusDot color={status?.color} className="size-1.5" />
      <span className="truncate">{status?.name || t("Без статуса")}</span>
    </Badge>
  );
  // Undefined when the status may not be changed; FieldRow then draws no pencil.
  const edit = changeStatus && {
    label: t("Изменить статус"),
    title: t("Статус"),
    // FieldRow passes in the function that closes its popover. It is called right after
    // changeStatus, without waiting for the save.
    editor: (close: () => void) => (
      <div className="-mx-1 flex flex-col">
        {statuses.map((option) => (
          <button
            key={option.id}
            type="button"
            aria-current={option.name === status?.name || undefined}
            onClick={() => {
              changeStatus(option);
              close();
            }}
            className="flex min-h-8 items-center gap-2 rounded-md px-2 text-start outline-none hover:bg-accent focus-visible:focus-ring aria-current:bg-accent aria-current:font-medium"
          >
            <StatusDot color={option.color} />
            <span className="truncate">{option.name}</span>
          </button>
        ))}
      </div>
    ),
  };
  // In the mobile layout the pencil is withheld even if the status can be changed, since the badge
  // itself opens the sheet. Without changeStatus both layouts show the bare badge.
  return (
    <FieldRow icon={<CircleDot aria-hidden />} label={t("Статус")} edit={isMobile ? undefined : edit}>
      {isMobile && changeStatus ? (
        <>
          <ValueButton onClick={() => setOpen(true)}>{badge}</ValueButton>
          <MoveToStatusSheet
            isOpen={isOpen}
            onClose={() => setOpen(false)}
            threadTitle={title}
            currentStatusName={status?.name}
            statuses={statuses}
            onSelect={changeStatus}
          />
        </>
      ) : (
        badge
      )}
    </FieldRow>
  );
}

function StartDateRow() {
  const { t } = useI18n();
  const { teamId, streamId } = useThreadFields();
  const { onChangeCustomFields } = useThreadCallbacks();
  const values = useThreadData(({ about }) => about.details?.customFields);
  // The stream keeps its start date among the custom fields. CustomFieldRows leaves out what
  // isStartDateField matches, so the field isn't listed twice.
  const field = useStreamCustomFields(teamId, streamId).find(isStartDateField);
  // A disabled field, or one whose type isn't a date, gets no row.
  if (!field?.enabled || (field.type !== "DATE" && field.type !== "DATETIME")) return null;
  // Compared with null further down, not by truthiness, since 0 is a valid timestamp, the start of
  // 1970 in UTC. For null the comparison gives false as the text, which makes DateRow show its
  // empty wording.
  const start = parseStartDateValue(values?.find(({ fieldId }) => fieldId === field.id)?.value);
  return (
    <DateRow
      icon={<CalendarPlus aria-hidden />}
      label={t("Дата начала")}
      editLabel={t("Изменить дату начала")}
      clearLabel={t("Убрать дату начала")}
      emptyText={t("Не установлена")}
      emptyChipText={t("Без даты начала")}
      defaultTime="00:00"
      value={start}
      text={start !== null && formatDateTimeFull(start)}
      onApply={onChangeCustomFields && ((value) => onChangeCustomFields([{ field_id: field.id, value }]))}
    />
  );
}

function DeadlineRow() {
  const { t } = useI18n();
  // deadline is the number that is edited, deadlineText its worded form with a tone. Without the
  // latter, DateRow falls back to the empty text.
  const { deadline, deadlineText, canViewDeadline, changeDeadline } = useThreadFields();
  if (!canViewDeadline) return null;
  return (
    <DateRow
      icon={<Calendar aria-hidden />}
      label={t("Дедлайн")}
      editLabel={t("Изменить дедлайн")}
      clearLabel={t("Убрать дедлайн")}
      emptyText={t("Не установлен")}
      emptyChipText={t("Без дедлайна")}
      defaultTime="23:59"
      value={deadline}
      text={
        deadlineText && (
          <span
            title={deadlineText.title}
            className={mergeClassNames("font-medium", DEADLINE_TONE_CLASS[deadlineText.tone])}
          >
            {deadlineText.label}
          </span>
        )
      }
      onApply={changeDeadline}
    />
  );
}

interface DateRowProps {
  icon: ReactNode;
  label: string;
  editLabel: string;
  clearLabel: string;
  emptyText: string;
  /** On phones, where the text is pressed. */
  emptyChipText: string;
  defaultTime: string;
  value: number | null;
  /**
   * A falsy value, such as null, false or an empty string, stands for no date.
   */
  text: ReactNode;
  /**
   * Undefined makes the row read-only. Null as the value clears the date.
   */
  onApply: ((value: number | null) => Promise<void> | void) | undefined;
}

/**
 * Chooses between the two ways to edit a date. The mobile layout with onApply gets a button and a
 * sheet; other cases fall through to the last FieldRow, with a pencil just if onApply exists. So a
 * chat with no deadline reads "Без дедлайна" where the text is pressed and "Не установлен"
 * elsewhere, which includes a phone on which the deadline can't be changed.
 */
function DateRow(props: DateRowProps) {
  const { icon, label, editLabel, clearLabel, defaultTime, value, text, onApply } = props;
  const isMobile = useIsMobileLayout();
  const { title } = useThreadFields();
  const [isOpen, setOpen] = useState(false);
  if (isMobile && onApply) {
    return (
      <FieldRow icon={icon} label={label}>
        <ValueButton onClick={() => setOpen(true)}>
          {text || <span className="text-muted-foreground">{props.emptyChipText}</span>}
        </ValueButton>
        <DeadlineSheet
          isOpen={isOpen}
          onClose={() => setOpen(false)}
          threadTitle={title}
          deadline={value}
          onApply={onApply}
          label={label}
          clearLabel={clearLabel}
        />
      </FieldRow>
    );
  }
  const edit = onApply && {
    label: editLabel,
    title: label,
    editor: (close: () => void) => (
      <DateTimeEditor
        value={value}
        defaultTime={defaultTime}
        onApply={onApply}
        onDone={close}
        clearLabel={clearLabel}
      />
    ),
  };
  return (
    <FieldRow icon={icon} label={label} edit={edit}>
      {text || <span className="text-muted-foreground">{props.emptyText}</span>}
    </FieldRow>
  );
}

/** On phones a value is pressed itself. */
const ValueButton = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <button
    type="button"
    aria-haspopup="dialog"
    onClick={onClick}
    className="flex min-h-touch min-w-0 flex-1 items-center rounded-md text-start outline-none focus-visible:focus-ring"
  >
    {children}
  </button>
);
