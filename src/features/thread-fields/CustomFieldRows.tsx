/*
 * Draws one row for each enabled custom field of the stream, apart from the start date. The
 * definitions come from the stream and the values from the chat, and the two are joined by field
 * id. Each row keeps a value that is being saved in its own state, so the new value shows at once,
 * and goes back to the one it is given when the save settles.
 */
import {
  Calendar,
  CalendarClock,
  CircleChevronDown,
  Hash,
  Link2,
  ListChecks,
  type LucideIcon,
  ToggleLeft,
  Type,
  UserRound,
  UsersRound,
} from "lucide-react";
import { useState } from "react";
import { type CustomFieldType, isCustomFieldType } from "@/entities/streams/customFields";
import { useStreamCustomFields } from "@/entities/streams/queries";
import type { CustomFieldDefinition } from "@/entities/streams/records";
import { isStartDateField } from "@/entities/streams/startDateField";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { runInTurn } from "@/shared/lib/async/runInTurn";
import { CustomFieldEditor } from "./CustomFieldEditor";
import { FieldRow } from "./FieldRow";
import { useThreadFields } from "./useThreadFields";

const ICONS: Record<CustomFieldType, LucideIcon> = {
  TEXT: Type,
  NUMBER: Hash,
  DATE: Calendar,
  DATETIME: CalendarClock,
  BOOLEAN: ToggleLeft,
  SELECT: CircleChevronDown,
  MULTISELECT: ListChecks,
  USER: UserRound,
  USERS: UsersRound,
  LINK: Link2,
};

/** The fields that a stream gives its chats itself. The start date has a row of its own. */
export function CustomFieldRows() {
  const { teamId, streamId } = useThreadFields();
  const values = useThreadData(({ about }) => about.details?.customFields);
  const fields = useStreamCustomFields(teamId, streamId);
  return fields
    .filter((field) => field.enabled && !isStartDateField(field))
    .map((field) => (
      <CustomFieldRow
        key={field.id}
        field={field}
        value={values?.find(({ fieldId }) => fieldId === field.id)?.value ?? null}
      />
    ));
}

function CustomFieldRow({ field, value }: { field: CustomFieldDefinition; value: unknown }) {
  const { onChangeCustomFields } = useThreadCallbacks();
  const threadId = useThreadData(({ place }) => place.threadId);
  // Shown until the service has answered.
  const [change, setChange] = useState<{ value: unknown } | null>(null);
  // A type that the record has no entry for gets the plain text icon.
  const Icon = isCustomFieldType(field.type) ? ICONS[field.type] : Type;
  const save = async (next: unknown, before?: readonly unknown[]) => {
    // A fresh object for each save, compared by identity in the finally block. The wrapper also
    // tells a cleared field, { value: null }, from no change at all.
    const mine = { value: next };
    setChange(mine);
    try {
      // The key joins chat and field, so edits of two fields, or of one field in two chats, don't
      // share a turn.
      await runInTurn(`field|${threadId}|${field.id}`, async () =>
        onChangeCustomFields?.([{ field_id: field.id, value: next, before }]),
      );
    } finally {
      // If 5 is saved and then 7 before the first answer, the end of the first save finds the
      // object for 7 and leaves it. A failure clears the change too, and the error still reaches
      // whoever called save.
      setChange((latest) => (latest === mine ? null : latest));
    }
  };
  return (
    <FieldRow icon={<Icon aria-hidden />} label={field.name} isRequired={field.isRequired}>
      <CustomFieldEditor
        field={field}
        value={change ? change.value : value}
        onSave={save}
        disabled={!onChangeCustomFields}
      />
    </FieldRow>
  );
}
