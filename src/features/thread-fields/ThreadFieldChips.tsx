import { useState } from "react";
import { toggleThreadDetails } from "@/features/conversation/surfaceStore";
import { DeadlineSheet } from "./DeadlineSheet";
import { MoveToStatusSheet } from "./MoveToStatusSheet";
import { StatusDeadlineChipBar } from "./StatusDeadlineChipBar";
import { DEADLINE_TONE_CLASS, useThreadFields } from "./useThreadFields";

/** Status and deadline of the open chat on phones. What the viewer may not change leads to the details. */
export default function ThreadFieldChips() {
  const fields = useThreadFields();
  const { status, statuses, title, deadline, deadlineText, changeStatus, changeDeadline } = fields;
  const [open, setOpen] = useState<"status" | "deadline" | null>(null);
  const close = () => setOpen(null);
  if (!status) return null;
  const color = status.color ?? statuses.find(({ name }) => name === status.name)?.color;
  return (
    <>
      <StatusDeadlineChipBar
        statusName={status.name}
        statusColor={color}
        deadlineLabel={deadlineText?.label ?? ""}
        deadlineClassName={deadlineText ? DEADLINE_TONE_CLASS[deadlineText.tone] : "text-muted-foreground"}
        showDeadline={fields.canViewDeadline}
        onStatusTap={() => (changeStatus ? setOpen("status") : toggleThreadDetails())}
        onDeadlineTap={() => (changeDeadline ? setOpen("deadline") : toggleThreadDetails())}
      />
      {changeStatus && (
        <MoveToStatusSheet
          isOpen={open === "status"}
          onClose={close}
          threadTitle={title}
          currentStatusName={status.name}
          statuses={statuses}
          onSelect={changeStatus}
        />
      )}
      {changeDeadline && (
        <DeadlineSheet
          isOpen={open === "deadline"}
          onClose={close}
          threadTitle={title}
          deadline={deadline}
          onApply={changeDeadline}
        />
      )}
    </>
  );
}
