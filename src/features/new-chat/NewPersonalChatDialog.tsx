import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { overviewHasChatPeers } from "@/entities/team-overview/selectors";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import { createPersonalGroup } from "@/features/personal-conversation/openPersonalSpaceChat";
import { useFocusInNewChat } from "@/shared/lib/hotkeys/useFocusInNewChat";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import type { MemberId } from "@/shared/lib/wire/ids";
import { ChatPickerDialog } from "@/shared/ui/pickers/ChatPickerDialog";
import type { ChatPickerTab } from "@/shared/ui/pickers/ChatPickerTabs";
import { useNewChatDialogStore } from "./dialogStores";
import { GroupPanel } from "./GroupPanel";
import { openPersonalChat } from "./openPersonalChat";
import { usePersonalChoice } from "./usePersonalChoice";

interface PanelProps {
  onDone: () => void;
}

const FIRST_TAB: readonly ChatPickerTab[] = ["personal"];

/** A new chat in the personal space. */
export default function NewPersonalChatDialog() {
  const { t } = useI18n();
  const { isOpen, close } = useNewChatDialogStore();
  /** All that were looked at since the dialog was opened, the current one last. */
  const [tabs, setTabs] = useState(FIRST_TAB);
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen !== wasOpen) {
    setWasOpen(isOpen);
    if (isOpen) setTabs(FIRST_TAB);
  }
  const { finalFocus, markChatChosen } = useFocusInNewChat(isOpen);
  const finish = () => {
    markChatChosen();
    close();
  };
  return (
    <ChatPickerDialog
      open={isOpen}
      onOpenChange={close}
      finalFocus={finalFocus}
      title={t("Новый чат")}
      subtitle={t("Выберите собеседника или соберите группу")}
      activeTab={tabs.at(-1) ?? "personal"}
      onTabChange={(tab) => setTabs([...tabs, tab])}
      personalPanel={<PersonPanel onDone={finish} />}
      groupPanel={tabs.includes("group") && <PersonalGroupPanel onDone={finish} />}
    />
  );
}

function PersonPanel({ onDone }: PanelProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  const [text, setText] = useState("");
  const isHandheld = useIsHandheld();
  const [isBusy, setIsBusy] = useState(false);
  const write = async (userId: MemberId) => {
    if (isBusy) return;
    setIsBusy(true);
    await openPersonalChat(client, userId);
    setIsBusy(false);
    onDone();
  };
  return (
    <ChoosePeople
      mode="writeOrTick"
      {...usePersonalChoice(text)}
      text={text}
      onText={setText}
      onWrite={({ id }) => void write(id)}
      searchField={{
        // A phone would cover half of the list with its keyboard.
        inputRef: isHandheld ? undefined : focusField,
        placeholder: t("Имя, номер телефона"),
        ariaLabel: t("Поиск собеседника"),
      }}
    />
  );
}

const focusField = (field: HTMLInputElement | null) => field?.focus();

function PersonalGroupPanel({ onDone }: PanelProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  const [text, setText] = useState("");
  const hasOptionalTitles = useTeamOverviewSelect(useActiveWorkspaceId(), overviewHasChatPeers).data;
  return (
    <GroupPanel
      {...usePersonalChoice(text)}
      text={text}
      onText={setText}
      hasOptionalTitles={hasOptionalTitles ?? false}
      emptyNote={t("Без участников это будет чат-заметка для себя.")}
      create={(title, people) => {
        const ids = people.map(({ id }) => id);
        return createPersonalGroup(client, title, ids);
      }}
      onDone={onDone}
    />
  );
}
