import { ChevronLeft, ChevronRight, MonitorUp } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { CallPlace } from "@/entities/call-invites/api";
import type { CallEntry } from "@/entities/calls/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useElementSize } from "@/shared/lib/react/useElementSize";
import { ParticipantAvatarStack } from "@/shared/ui/avatar/ParticipantAvatarStack";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { type CalledPerson, CalledTile, useCalledPeople } from "./CalledTiles";
import { CornerTile } from "./CornerTile";
import { FullscreenButton, type StageActions, UnpinButton } from "./PersonActions";
import { NamePlate, PersonTile } from "./PersonTile";
import type { StagePerson } from "./people";
import { type Size, spotlightSize, tileSize } from "./stageLayout";
import { VideoPicture } from "./VideoPicture";

const PER_PAGE = 12;
const BESIDE_LARGE = 5;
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

  let content: ReactNode;
  if (large)
    content = <Spotlight people={people} large={large} isPinned={isPinned} actions={actions} size={size} />;
  else if (isDuo && self && other) {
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
      ...called.map((person) => ({
        id: person.id,
        tile: (
          <CalledTile person={person} place={place} callId={call?.callId} canCancel={canCancel(person)} />
        ),
      })),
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

interface SpotlightProps extends Pick<StagePicturesProps, "people" | "isPinned" | "actions"> {
  large: StagePerson;
  size: Size;
}

function Spotlight({ people, large, isPinned, actions, size }: SpotlightProps) {
  const { t } = useI18n();
  const { isBeside, width, height } = spotlightSize(size);
  const screen = large.picture?.screen;
  // Whoever shows his screen is seen beside it.
  const beside = screen ? people : people.filter((person) => person !== large);
  const shown = beside.slice(0, beside.length > BESIDE_LARGE ? BESIDE_LARGE - 1 : BESIDE_LARGE);
  const others = beside.slice(shown.length);
  return (
    <div className={isBeside ? "flex gap-2" : "flex flex-col gap-2"}>
      <div style={{ width, height }} className="group/tile relative">
        {screen ? (
          <SharedScreen person={large} onUnpin={isPinned ? () => actions.pin(null) : undefined} />
        ) : (
          <PersonTile {...large} actions={actions} isPinned={isPinned} />
        )}
      </div>
      <ul
        style={isBeside ? { width: 176, height } : { width, height: 96 }}
        className={isBeside ? "flex flex-col gap-2" : "flex gap-2"}
      >
        {shown.map((person) => (
          <li key={person.id} className="min-h-0 min-w-0 flex-1">
            <PersonTile {...person} actions={actions} isSmall canPin />
          </li>
        ))}
        {others.length > 0 && (
          <li className="flex min-h-0 min-w-0 flex-1 items-center justify-center gap-2 rounded-xl bg-card font-medium text-muted-foreground text-ui shadow-card">
            <ParticipantAvatarStack
              participants={others.map(({ id, name, avatarUrl }) => ({ id, name, avatarUrl }))}
              label={t("call.participantsLabel")}
            />
          </li>
        )}
      </ul>
    </div>
  );
}

function SharedScreen({ person, onUnpin }: { person: StagePerson; onUnpin?: () => void }) {
  const { t } = useI18n();
  const { name, isSelf, picture } = person;
  if (isSelf) {
    return (
      <div className="flex size-full flex-col items-center justify-center gap-4 rounded-2xl bg-card text-center shadow-card">
        <MonitorUp aria-hidden strokeWidth={1.5} className="size-8 text-faint-foreground" />
        <p className="font-medium">{t("Вы показываете экран")}</p>
      </div>
    );
  }
  return (
    <div className="group/tile relative size-full overflow-hidden rounded-2xl bg-card shadow-card">
      {picture?.screen && (
        <VideoPicture
          track={picture.screen}
          label={t("Экран: {{name}}", { name })}
          className="object-contain"
        />
      )}
      <NamePlate isOnPicture>
        <MonitorUp aria-hidden className="size-3.5 text-muted-foreground" />
        <span className="truncate">{name}</span>
      </NamePlate>
      <span className="absolute top-2 right-2 flex gap-1">
        {onUnpin && <UnpinButton onClick={onUnpin} />}
        <FullscreenButton />
      </span>
    </div>
  );
}
