import { Waypoints } from "lucide-react";
import { useState } from "react";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";
import { EmptyState } from "@/shared/ui/EmptyState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { RelationsCanvas } from "./RelationsCanvas";
import { type GraphPlace, graphPlaces } from "./relationGraph";
import { useOpenRelation } from "./useOpenRelation";

const HEADER = "flex h-13 shrink-0 items-center border-b px-4";

interface ThreadRelationsGraphProps {
  isOpen: boolean;
  onClose: () => void;
  threadId: string;
  title: string;
  relations: readonly RelationEntry[];
}

/** The relations of a chat as a star around it. */
export default function ThreadRelationsGraph({ isOpen, onClose, ...graph }: ThreadRelationsGraphProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const body = <Graph {...graph} onClose={onClose} />;
  const close = (open: boolean) => !open && onClose();
  return isMobile ? (
    <Sheet open={isOpen} onOpenChange={close}>
      <SheetContent side="bottom" className="h-[85dvh] gap-0 overflow-hidden rounded-t-2xl">
        <SheetTitle className={HEADER}>{t("Граф связей")}</SheetTitle>
        {body}
      </SheetContent>
    </Sheet>
  ) : (
    <Dialog open={isOpen} onOpenChange={close}>
      <DialogContent className="flex h-[80vh] w-[90vw] max-w-none flex-col gap-0 overflow-hidden p-0 sm:max-w-none">
        <DialogTitle className={HEADER}>{t("Граф связей")}</DialogTitle>
        {body}
      </DialogContent>
    </Dialog>
  );
}

function Graph({ threadId, title, relations, onClose }: Omit<ThreadRelationsGraphProps, "isOpen">) {
  const { t } = useI18n();
  const openerOf = useOpenRelation();
  const [hovered, setHovered] = useState<string | null>(null);
  const places = graphPlaces(threadId, title, relations);
  if (places.length === 0) {
    return (
      <div className="grid flex-1 place-items-center">
        <EmptyState icon={Waypoints} title={t("Нет связей для отображения")} />
      </div>
    );
  }
  const pressOf = ({ relation }: GraphPlace) => {
    const open = relation && openerOf(relation);
    return (
      open &&
      (() => {
        open();
        onClose();
      })
    );
  };
  return (
    <div className="flex min-h-0 flex-1">
      <ul className="w-56 shrink-0 overflow-y-auto border-e p-2 max-md:hidden">
        {places.map((place) => (
          <li key={place.id}>
            <PlaceButton
              place={place}
              isHovered={hovered === place.id}
              onHover={setHovered}
              onPress={pressOf(place)}
            />
          </li>
        ))}
      </ul>
      <RelationsCanvas
        // A new place moves all the others.
        key={places.map(({ id }) => id).join()}
        places={places}
        hovered={hovered}
        onHover={setHovered}
        onPress={(place) => pressOf(place)?.()}
      />
    </div>
  );
}

interface PlaceButtonProps {
  place: GraphPlace;
  isHovered: boolean;
  onHover: (id: string | null) => void;
  onPress: (() => void) | undefined;
}

function PlaceButton({ place, isHovered, onHover, onPress }: PlaceButtonProps) {
  const { id, prefix, label, relation } = place;
  return (
    <button
      type="button"
      disabled={relation && !onPress}
      aria-current={relation ? undefined : "true"}
      title={prefix ? `${prefix} / ${label}` : label}
      className={mergeClassNames(
        "flex min-h-11 w-full flex-col justify-center rounded-lg px-2.5 text-start outline-none focus-visible:focus-ring disabled:text-muted-foreground",
        isHovered && "bg-accent",
        !relation && "bg-primary-soft",
      )}
      onPointerEnter={() => onHover(id)}
      onPointerLeave={() => onHover(null)}
      onClick={onPress}
    >
      {prefix && <span className="w-full truncate text-muted-foreground text-tiny">{prefix}</span>}
      <span className="w-full truncate font-medium text-ui">{label}</span>
    </button>
  );
}
