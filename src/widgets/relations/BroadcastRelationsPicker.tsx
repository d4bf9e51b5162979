/*
 * Lists the channels among the relations of the open chat as checkboxes, and can switch to forms
 * that make a new relation. It doesn't hold the selection: recipients come in as a prop and
 * changes go out through onAdd and onRemove, which lets the composer bar and the publishing dialog
 * use it with different state. Relations come from the thread data and are turned into recipients
 * by toRecipient. A form that succeeds returns to the list without ticking the new relation.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import type { BroadcastRecipient } from "@/features/conversation/broadcastStore";
import { useThreadData } from "@/features/conversation/threadData";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Checkbox } from "@/shared/ui/Checkbox";
import { type NewChat, NewChatForm } from "./NewChatForm";
import { OutsidePlaceForm } from "./OutsidePlaceForm";
import { useOutsidePlaces } from "./useOutsidePlaces";
import { useRelationChanges } from "./useRelationChanges";

interface BroadcastRelationsPickerProps {
  recipients: readonly BroadcastRecipient[];
  onAdd: (recipient: BroadcastRecipient) => void;
  onRemove: (recipient: BroadcastRecipient) => void;
}

/** Chooses among the channels that the open chat is related to. */
export function BroadcastRelationsPicker({ recipients, onAdd, onRemove }: BroadcastRelationsPickerProps) {
  const { t } = useI18n();
  // May be undefined; the defaults on the next line and at the list below then give no streams and
  // no channels.
  const known = useThreadData((data) => data.relations);
  const { list: relations, streams = [] } = known ?? {};
  const { create } = useRelationChanges();
  const outside = useOutsidePlaces(known);
  // Doubles as the switch between the two views: null shows the list, an object shows the forms.
  // Setting it back to null therefore also throws away what was typed.
  const [draft, setDraft] = useState<NewChat | null>(null);
  const [isBusy, setBusy] = useState(false);

  if (draft) {
    // Turns the outcome into a boolean, so a rejection ends here and the callers can drop the
    // promise with void. Busy is cleared either way, because this component stays mounted and the
    // forms may be opened again. After a failure the draft is kept for another try.
    const finish = async (change: Promise<void>) => {
      setBusy(true);
      // Whoever made it has told why it failed.
      const isDone = await change.then(
        () => true,
        () => false,
      );
      setBusy(false);
      if (isDone) setDraft(null);
    };
    const goBack = () => setDraft(null);
    // With both forms on screen, the one for outside places gets no back button, as the one below
    // it already has it. If it stands alone it gets goBack itself, so there is one way back in
    // each case.
    const hasBoth = outside !== undefined && streams.length > 0;
    return (
      <>
        {outside && (
          <OutsidePlaceForm
            {...outside}
            isBusy={isBusy}
            onBack={hasBoth ? undefined : goBack}
            onSubmit={(groupId, itemId) => void finish(outside.onAdd(groupId, itemId))}
          />
        )}
        {hasBoth && <p className="border-t px-3 pt-2 text-muted-foreground text-xs">{t("или")}</p>}
        {streams.length > 0 && (
          <NewChatForm
            caption={t("Создать чат")}
            streams={streams}
            draft={draft}
            isBusy={isBusy}
            onDraft={setDraft}
            onBack={goBack}
            onSubmit={(streamId, title) => void finish(create(streamId, title))}
          />
        )}
      </>
    );
  }

  // Relations without a channel yield an empty array and vanish in the flattening, so the list and
  // the bulk button deal with channels alone.
  const channels = (relations ?? []).flatMap(toRecipient);
  const isChosen = (recipient: BroadcastRecipient) => recipients.some((known) => isSame(known, recipient));
  // Decides what the bulk button does. With channels A, B and C and only A chosen, missing is B
  // and C: the click adds those two and doesn't add A twice. Then missing is empty, and the next
  // click removes all three.
  const missing = channels.filter((recipient) => !isChosen(recipient));
  // Gives the button only if at least one of the two forms could be shown. The click sets an empty
  // draft, which is what opens them.
  const newRelation = (text: string) =>
    (outside || streams.length > 0) && (
      <Button
        variant="ghost"
        className="justify-start px-1.5 font-normal max-md:h-touch"
        onClick={() => setDraft({ streamId: null, title: "" })}
      >
        <Plus aria-hidden />
        {text}
      </Button>
    );
  // The count at the bottom is that of the recipients prop, not of the ticked rows, so it includes
  // a recipient that isn't among the listed channels.
  return (
    <div className="flex flex-col gap-1 p-2">
      {channels.length === 0 ? (
        <>
          <p className="px-1.5 py-3 text-center text-muted-foreground text-sm">
            {t("Нет привязанных каналов")}
          </p>
          {newRelation(t("Добавить связь"))}
        </>
      ) : (
        <>
          <div className="flex items-center justify-between ps-1.5">
            <span className="font-medium text-sm">{t("Каналы")}</span>
            <Button
              variant="link"
              size="sm"
              onClick={() => (missing.length > 0 ? missing.forEach(onAdd) : channels.forEach(onRemove))}
            >
              {missing.length > 0 ? t("Выбрать все") : t("Снять все")}
            </Button>
          </div>
          <ul className="max-h-60 overflow-y-auto">
            {channels.map((recipient) => (
              <li key={`${recipient.channelId}:${recipient.channelThreadId}`}>
                {/* biome-ignore lint/a11y/noLabelWithoutControl: the box is the control */}
                <label className="flex min-h-9 items-center gap-2 rounded-md px-1.5 text-sm hover:bg-accent max-md:min-h-touch">
                  <Checkbox
                    checked={isChosen(recipient)}
                    onCheckedChange={(isOn) => (isOn ? onAdd(recipient) : onRemove(recipient))}
                  />
                  <span className="truncate">#{recipient.label}</span>
                </label>
              </li>
            ))}
          </ul>
          {newRelation(t("Новая связь"))}
        </>
      )}
      <p className="border-t px-1.5 pt-2 text-muted-foreground text-xs">
        {t("Выбрано: {{count}}", { count: recipients.length })}
      </p>
    </div>
  );
}

/**
 * Compares ids and leaves out the label, since the recipients are built anew on each render and a
 * renamed chat must still count as the same one.
 */
const isSame = (one: BroadcastRecipient, other: BroadcastRecipient) =>
  one.channelId === other.channelId && one.channelThreadId === other.channelThreadId;

/**
 * Returns an array of none or one for flatMap. Empty parts are filtered out of the label: channel
 * "News" with title "June" gives "News / June", and with an empty title just "News".
 */
function toRecipient({ id, title, channel }: RelationEntry): BroadcastRecipient[] {
  if (!channel) return [];
  const label = [channel.name, title].filter(Boolean).join(" / ");
  return [{ channelId: channel.id, channelThreadId: id, label }];
}
