/*
 * Chooses a place outside in two steps: first a group, then one of its items. The choice is local
 * state, but the items come from the parent, which learns of a new group through onGroupChange and
 * answers with new items and isLoading. One form serves channels and bridges, which differ in
 * their texts alone.
 */
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { type Option, OptionSelect, PickerForm } from "./PickerForm";

/** Channels with their chats, or bridges with their dialogs. */
export interface OutsidePlaces {
  /**
   * Tied to the keys of TEXTS, so a new kind needs its texts there before it compiles.
   */
  kind: keyof typeof TEXTS;
  groups: readonly Option[];
  /** Of the group that was chosen last. */
  items: readonly Option[];
  isLoading: boolean;
  onGroupChange: (groupId: string | null) => void;
  onAdd: (groupId: string, itemId: string) => Promise<void>;
}

/**
 * The values are keys for t, looked up at render time and not here, where no language is known
 * yet.
 */
const TEXTS = {
  channel: {
    caption: "Чат канала",
    group: "Выберите канал",
    item: "Выберите чат",
    nothing: "Нет чатов в этом канале",
    loading: "Загрузка чатов…",
  },
  bridge: {
    caption: "Диалог моста",
    group: "Выберите мост",
    item: "Выберите диалог",
    nothing: "Нет диалогов в этом мосте",
    loading: "Загрузка диалогов…",
  },
};

/**
 * Leaves out onAdd because the parents wrap it in their own finish function and pass the result as
 * onSubmit.
 */
interface OutsidePlaceFormProps extends Omit<OutsidePlaces, "onAdd"> {
  isBusy: boolean;
  onBack?: () => void;
  onSubmit: (groupId: string, itemId: string) => void;
}

export function OutsidePlaceForm({
  kind,
  groups,
  items,
  isLoading,
  onGroupChange,
  isBusy,
  onBack,
  onSubmit,
}: OutsidePlaceFormProps) {
  const { t } = useI18n();
  // Not kept by the parents: going back unmounts the form, and both choices start from null next
  // time.
  const [group, setGroup] = useState<string | null>(null);
  const [item, setItem] = useState<string | null>(null);
  const texts = TEXTS[kind];
  // Tells an empty group from one that is still loading. Loading is looked at first, so "nothing
  // here" isn't shown before the answer is in; in both cases the select is disabled.
  const isEmpty = items.length === 0;
  return (
    <PickerForm
      caption={t(texts.caption)}
      submitText={t("Добавить")}
      isReady={group !== null && item !== null && !isBusy}
      onBack={onBack}
      onSubmit={() => group && item && onSubmit(group, item)}
    >
      <OptionSelect
        options={groups}
        value={group}
        placeholder={t(texts.group)}
        onChange={(id) => {
          setGroup(id);
          // An item belongs to its group. Kept across the change, the old one could be submitted
          // together with the new group's id.
          setItem(null);
          onGroupChange(id);
        }}
      />
      {group && (
        <OptionSelect
          options={items}
          value={item}
          placeholder={t(isLoading ? texts.loading : isEmpty ? texts.nothing : texts.item)}
          disabled={isLoading || isEmpty}
          onChange={setItem}
        />
      )}
    </PickerForm>
  );
}
