import { Phone } from "lucide-react";
import { useStore } from "zustand";
import { isUserInCall } from "@/entities/calls/presence";
import type { CallEntry } from "@/entities/calls/store";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MemberId } from "@/shared/lib/wire/ids";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { DeviceRow, OwnPreview } from "@/widgets/call-stage/OwnPreview";
import { type EntryChoice, useOwnPreview } from "@/widgets/call-stage/useOwnPreview";

const NAMED = 4;

interface JoinQuestionProps {
  title: string;
  viewerId: MemberId;
  call: CallEntry | undefined;
  onJoin: (choice: EntryChoice) => void;
}

/** For who comes by a link. */
export function JoinQuestion({ title, call, viewerId, onJoin }: JoinQuestionProps) {
  const { t } = useI18n();
  // At his other device he may be muted, and believes that nobody hears him.
  const preview = useOwnPreview({ isSilent: isUserInCall(call, viewerId) });
  const viewer = useStore(teamMembersStore, ({ members }) => members.get(viewerId));
  const people = call?.participants ?? [];
  const names = people.slice(0, NAMED).map(({ name }) => name.split(" ")[0]);
  if (people.length > NAMED) names.push(t("ещё {{count}}", { count: people.length - NAMED }));
  return (
    <main className="flex min-h-0 flex-1 items-center-safe justify-center-safe gap-10 overflow-y-auto px-10 max-[800px]:flex-col max-[800px]:gap-6 max-[800px]:px-4">
      <div className="w-full max-w-150">
        <OwnPreview
          preview={preview}
          name={viewer?.name ?? ""}
          avatarUrl={viewer?.avatarUrl}
          className="mb-2 aspect-[16/10]"
        />
        <DeviceRow preview={preview} />
      </div>
      <div className="w-75 shrink-0 pb-11 max-[800px]:w-full max-[800px]:max-w-150 max-[800px]:pb-4">
        <div className="flex">
          {people.slice(0, NAMED).map(({ id, name, avatarUrl }) => (
            <Avatar key={id} name={name} src={avatarUrl} size="lg" className="-mr-2 ring-2 ring-background" />
          ))}
        </div>
        <h1 className="mt-5 font-semibold text-xl">{t("callWindow.join.title")}</h1>
        <p className="mt-1.5 font-medium text-sm">{title}</p>
        {names.length > 0 && (
          <p className="text-balance text-muted-foreground text-sm">
            {t("callWindow.incoming", { names: names.join(", ") })}
          </p>
        )}
        <Button
          size="lg"
          className="mt-7 w-full bg-call text-call-foreground hover:bg-call-hover"
          onClick={() => onJoin(preview)}
        >
          <Phone className="size-4.5 fill-current stroke-none" />
          {t("callWindow.join.cta")}
        </Button>
      </div>
    </main>
  );
}
