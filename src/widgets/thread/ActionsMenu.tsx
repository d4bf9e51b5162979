import { useState } from "react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { StreamChoice } from "@/features/thread-fields/StreamChoice";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { DropdownMenuItem } from "@/shared/ui/DropdownMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import type { MenuEntry } from "./ChatActionsMenu";

export default function ActionsMenu({ entries, ...place }: MenuPlace & { entries: MenuEntry[] }) {
  return (
    <PlacedMenu {...place} align="end" sideOffset={6}>
      <Entries entries={entries} />
    </PlacedMenu>
  );
}

function Entries({ entries }: { entries: MenuEntry[] }) {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const [asking, setAsking] = useState<MenuEntry | null>(null);
  if (teamId && asking?.streams) {
    return (
      <StreamChoice
        teamId={teamId}
        caption={t("Выберите команду")}
        streams={asking.streams}
        onPick={(stream, statusId) => asking.onSelect(stream.id, statusId)}
      />
    );
  }
  return entries.map((entry) => {
    const { text, icon: Icon, onSelect, isDestructive, refusal, streams } = entry;
    return (
      <DropdownMenuItem
        key={text}
        variant={isDestructive ? "destructive" : "default"}
        aria-disabled={refusal ? true : undefined}
        title={refusal}
        closeOnClick={!refusal && !streams}
        onClick={refusal ? undefined : () => (streams ? setAsking(entry) : onSelect())}
        className="aria-disabled:opacity-45"
      >
        <Icon aria-hidden />
        {text}
      </DropdownMenuItem>
    );
  });
}
