import { MonitorUp } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import type { CalledPerson } from "./CalledTiles";
import { FullscreenButton, type StageActions } from "./PersonActions";
import { NamePlate, PersonTile } from "./PersonTile";
import type { StagePerson } from "./people";
import { placesBeside } from "./placesBeside";
import { type Size, spotlightSize } from "./stageLayout";
import { VideoPicture } from "./VideoPicture";

const MOST_BESIDE = 5;
/** On phones names need their room. */
const MOST_ON_PHONES = 4;
const PHONE = 480;
/** However many are called, so many of those who are there stay in sight. */
const FEWEST_PEOPLE = 2;
const FACES = 3;

interface SpotlightProps {
  people: readonly StagePerson[];
  large: StagePerson;
  isPinned: boolean;
  called: readonly CalledPerson[];
  drawCalled: (person: CalledPerson, isSmall: boolean) => ReactNode;
  actions: StageActions;
  size: Size;
}

/** One large picture with the others beside it. */
export function Spotlight({ people, large, isPinned, called, drawCalled, actions, size }: SpotlightProps) {
  const { isBeside, width, height } = spotlightSize(size);
  const hasScreen = Boolean(large.picture?.screen);
  // Whoever shows his screen is seen beside it.
  const others = hasScreen ? people : people.filter((person) => person !== large);
  const most = width < PHONE ? MOST_ON_PHONES : MOST_BESIDE;
  const hasHeap = others.length + called.length > most;
  const room = hasHeap ? most - 1 : most;
  const roomOfPeople = hasHeap ? Math.max(FEWEST_PEOPLE, room - called.length) : room;

  const [before, setBefore] = useState<readonly string[]>([]);
  const places = placesBeside(others, roomOfPeople, before);
  const order = places.map(({ id }) => id);
  if (order.join() !== before.join()) setBefore(order);

  const [seen, unseen] = [places.slice(0, roomOfPeople), places.slice(roomOfPeople)];
  const roomOfCalled = room - seen.length;
  const unseenCalled = called.slice(roomOfCalled);
  // A choice from it makes another picture large, and closes it.
  const [heapOpenFor, openHeapFor] = useState<string | null>(null);
  const draw = (some: readonly StagePerson[], waiting: readonly CalledPerson[]) => [
    ...some.map((person) => (
      <li key={person.id}>
        <PersonTile {...person} actions={actions} isSmall canPin={person !== large} />
      </li>
    )),
    ...waiting.map((person) => <li key={person.id}>{drawCalled(person, true)}</li>),
  ];
  return (
    <div className={isBeside ? "flex gap-2" : "flex flex-col gap-2"}>
      <div style={{ width, height }} className="group/tile relative">
        {hasScreen ? (
          <SharedScreen person={large} />
        ) : (
          <PersonTile {...large} actions={actions} isPinned={isPinned} />
        )}
      </div>
      <ul
        style={isBeside ? { width: 176, height } : { width, height: 96 }}
        className={`flex gap-2 *:min-h-0 *:min-w-0 *:flex-1 ${isBeside ? "flex-col" : ""}`}
      >
        {draw(seen, called.slice(0, roomOfCalled))}
        {hasHeap && (
          <li>
            <Heap
              people={[...unseen, ...unseenCalled]}
              side={isBeside ? "left" : "top"}
              isOpen={heapOpenFor === large.id}
              onOpenChange={(isOpen) => openHeapFor(isOpen ? large.id : null)}
            >
              {draw(unseen, unseenCalled)}
            </Heap>
          </li>
        )}
      </ul>
    </div>
  );
}

interface HeapProps {
  people: readonly Pick<StagePerson, "id" | "name" | "avatarUrl">[];
  side: "left" | "top";
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  children: ReactNode;
}

/** Those for whom there is no room: a press shows them. */
function Heap({ people, side, isOpen, onOpenChange, children }: HeapProps) {
  const { t } = useI18n();
  return (
    <Popover open={isOpen} onOpenChange={onOpenChange}>
      <PopoverTrigger
        title={people.map(({ name }) => name).join(", ")}
        className="flex size-full flex-wrap content-center items-center justify-center gap-x-2 gap-y-1 rounded-xl bg-card font-medium text-muted-foreground text-ui shadow-card outline-none hover:text-foreground focus-visible:focus-ring"
      >
        <span aria-hidden className="flex">
          {people.slice(0, FACES).map(({ id, name, avatarUrl }) => (
            <Avatar
              key={id}
              name={name}
              src={avatarUrl}
              size="sm"
              className="not-first:-ms-1.5 ring-2 ring-card max-md:size-[28px]"
            />
          ))}
        </span>
        {t("ещё {{count}}", { count: people.length })}
      </PopoverTrigger>
      <PopoverContent side={side} align="end" className="w-95 bg-background">
        <ul aria-label={t("call.participantsLabel")} className="grid grid-cols-2 gap-2 *:aspect-video">
          {children}
        </ul>
      </PopoverContent>
    </Popover>
  );
}

function SharedScreen({ person }: { person: StagePerson }) {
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
        <FullscreenButton />
      </span>
    </div>
  );
}
