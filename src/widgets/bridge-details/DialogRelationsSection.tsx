import { Link2 } from "lucide-react";
import type { DialogPlace } from "@/entities/relations/queries";
import { toRelationRow } from "@/features/relations/relationEntry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { AddRelationPicker } from "@/widgets/relations/AddRelationPicker";
import { CopiesNote } from "@/widgets/relations/CopiesNote";
import { RelationRow } from "@/widgets/relations/RelationRow";
import { RelationsNotLoaded } from "@/widgets/relations/RelationsNotLoaded";
import { relationIcon, relationSideLabel, relationTitle } from "@/widgets/relations/relationTexts";
import { useOpenRelation } from "@/widgets/relations/useOpenRelation";
import { useDialogRelations } from "./useDialogRelations";

/** The chats of the workspace that share their messages with a dialog. */
export function DialogRelationsSection(place: DialogPlace) {
  const { t } = useI18n();
  const { list, streams, isError, refetch, add, remove } = useDialogRelations(place);
  const openerOf = useOpenRelation();
  const rows = list?.map(toRelationRow);
  return (
    <section aria-label={t("Связи")}>
      <PanelSectionHeader
        icon={Link2}
        title={t("Связи")}
        count={rows?.length}
        actions={
          <AddRelationPicker
            teamId={place.teamId}
            streams={streams}
            isTaken={(threadId) => rows?.some(({ id }) => id === threadId) ?? false}
            onAdd={add}
          />
        }
      />
      {/* Also before the first: whoever relates a chat gives its words to somebody outside. */}
      <CopiesNote />
      {rows ? (
        <ul>
          {rows.map((relation) => (
            <RelationRow
              key={relation.relationId}
              icon={relationIcon(relation)}
              title={relationTitle(relation)}
              subtitle={relationSideLabel(relation)}
              isHidden={false}
              onNavigate={openerOf(relation)}
              onRemove={() => relation.relationId && remove(relation.relationId)}
            />
          ))}
        </ul>
      ) : isError ? (
        <RelationsNotLoaded onRetry={refetch} />
      ) : (
        <SkeletonRegion label={t("Загрузка…")}>
          <SkeletonLine className="w-40" />
        </SkeletonRegion>
      )}
    </section>
  );
}
