import { ChevronLeft, ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { CallPlace } from "@/entities/call-invites/api";
import type { CallEntry } from "@/entities/calls/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useElementSize } from "@/shared/lib/react/useElementSize";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { type CalledPerson, CalledTile, useCalledPeople } from "./CalledTiles";
import { CornerTile } from "./CornerTile";
import type { StageActions } from "./PersonActions";
import { PersonTile } from "./PersonTile";
import type { StagePerson } from "./people";
import { Spotlight } from "./Spotlight";
import { type Size, tileSize } from "./stageLayout";

const PER_PAGE = 12;
const PHONE = 600;
const NOBODY: Pick<CallEntry, "participants"> = { participants: [] };

interface StagePicturesProps {
  people: readonly StagePerson[];
  /** Whose picture fills the stage. */
  large: StagePerson | null;
  isPinned: boolean;
  actions: StageActions;
  place: CallPlace;
  call: CallEntry | undefined;
  isReconnecting: boolean;
  canCancel: (person: CalledPerson) => boolean;
}

/** Everybody, as large as the window allows. */
export function StagePictures({
  people,
  large,
  isPinned,
  actions,
  place,
  call,
  isReconnecting,
  canCancel,
}: StagePicturesProps) {
  const { t } = useI18n();
  const { ref, size } = useElementSize();
  const called = useCalledPeople(place.teamId, call ?? NOBODY);
  const [self, other] = [people.find(({ isSelf }) => isSelf), people.find(({ isSelf }) => !isSelf)];
  const isDuo = people.length === 2 && called.length === 0 && people.some(({ picture }) => picture?.camera);

  const drawCalled = (person: CalledPerson, isSmall = false) => (
    <CalledTile
      person={person}
      place={place}
      callId={call?.callId}
      canCancel={canCancel(person)}
      isSmall={isSmall}
    />
  );

  let content: ReactNode;
  if (large) {
    const spotlight = { people, large, isPinned, called, drawCalled, actions, size };
    content = <Spotlight {...spotlight} />;
  } else if (isDuo && self && other) {
    content = (
      <>
        <PersonTile {...other} actions={actions} />
        <CornerTile>
          <PersonTile {...self} actions={actions} isSmall className="shadow-none" />
        </CornerTile>
      </>
    );
  } else {
    const tiles = [
      ...people.map((person) => ({
        id: person.id,
        tile: <PersonTile {...person} actions={actions} canPin={people.length > 2} />,
      })),
      ...called.map((person) => ({ id: person.id, tile: drawCalled(person) })),
    ];
    const isAlone = call?.isConnected && !isReconnecting && tiles.length === 1;
    content = <Grid tiles={tiles} size={size} isAlone={isAlone} />;
  }
  return (
    <section
      ref={ref}
      aria-label={t("call.participantsLabel")}
      className="relative flex min-h-0 min-w-0 flex-1 flex-col items-center justify-center"
    >
      {content}
    </section>
  );
}

interface GridProps {
  tiles: { id: string; tile: ReactNode }[];
  size: Size;
  isAlone?: boolean;
}

function Grid({ tiles, size, isAlone }: GridProps) {
  const { t } = useI18n();
  const [wanted, setPage] = useState(0);
  const lastPage = Math.max(0, Math.ceil(tiles.length / PER_PAGE) - 1);
  const page = Math.min(wanted, lastPage);
  const shown = tiles.slice(page * PER_PAGE, (page + 1) * PER_PAGE);
  const tile = tileSize(shown.length, isAlone ? { ...size, height: size.height - 40 } : size);
  const isPhone = size.width < PHONE && shown.length > 2;
  const turn = (by: number, label: string, side: string, Icon: typeof ChevronLeft) =>
    page + by >= 0 &&
    page + by <= lastPage && (
      <TooltipIconButton
        tooltip={label}
        className={`absolute top-1/2 z-floating size-10 -translate-y-1/2 rounded-full bg-card shadow-popover ${side}`}
        onClick={() => setPage(page + by)}
      >
        <Icon />
      </TooltipIconButton>
    );
  return (
    <>
      <ul
        className={
          isPhone
            ? "grid size-full auto-rows-fr grid-cols-2 gap-2"
            : "flex w-full flex-wrap content-center justify-center gap-2"
        }
      >
        {shown.map(({ id, tile: picture }, at) => (
          <li
            key={id}
            style={isPhone ? undefined : tile}
            className={isPhone && at === 0 && shown.length % 2 === 1 ? "col-span-2" : undefined}
          >
            {picture}
          </li>
        ))}
      </ul>
      {isAlone && <p className="pt-4 text-muted-foreground text-sm">{t("call.waitingPeer")}</p>}
      {turn(-1, t("Предыдущие участники"), "left-1", ChevronLeft)}
      {turn(1, t("Следующие участники"), "right-1", ChevronRight)}
    </>
  );
}
