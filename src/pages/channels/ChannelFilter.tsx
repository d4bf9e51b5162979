import { type FormEvent, useState } from "react";
import {
  type ConditionDraft,
  filterTargets,
  newConditionDraft,
  withTag,
} from "@/features/stream-filters/conditionDraft";
import { FiltersButton } from "@/features/stream-filters/FiltersButton";
import { TagInput } from "@/features/stream-filters/TagInput";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { useChannelFilter } from "./useChannelFilter";

interface ChannelPlace {
  teamId: string;
  channelId: string;
}

/** Narrows the chats of a channel to some contacts. */
export function ChannelFilter(place: ChannelPlace) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const { filters } = useChannelFilter(place.teamId, place.channelId);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger render={<FiltersButton filters={filters} />} />
      <PopoverContent align="end" sideOffset={6} aria-label={t("Фильтры")} className="w-72 gap-2 p-3">
        <ContactsForm {...place} onDone={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  );
}

function ContactsForm({ teamId, channelId, onDone }: ChannelPlace & { onDone: () => void }) {
  const { t } = useI18n();
  const { contacts, setContacts } = useChannelFilter(teamId, channelId);
  const [draft, setDraft] = useState(() => newDraft(contacts));
  if (!draft) return null;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    setContacts(withTag(draft));
    onDone();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-2">
      <h2 className="font-semibold text-sm">{draft.target.label}</h2>
      <TagInput draft={draft} onChange={(patch) => setDraft({ ...draft, ...patch })} />
      {/* The field keeps the focus: it would make a tag of what was typed, and move the button away from the press. */}
      <Button type="submit" onMouseDown={(event) => event.preventDefault()}>
        {t("Применить")}
      </Button>
    </form>
  );
}

function newDraft(values: readonly string[]): ConditionDraft | null {
  const [contact] = filterTargets(["contact_value"], { users: [], statuses: [], customFieldDefs: [] });
  return contact ? { ...newConditionDraft("popover", contact), values } : null;
}
