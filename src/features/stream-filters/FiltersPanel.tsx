/*
 * Shows the conditions that filter a stream, lets one add or remove them, and offers the stream's
 * saved filters below. The conditions live behind useStreamFilters: the chips, the mention switch
 * and the saved section all act through the same filtersApi, so none of them keeps a copy that
 * could drift. What can be chosen comes from useFilterOptions. The query for saved filters has a
 * second role: until it succeeds, neither the switch nor the saved section is drawn, and the
 * picker is told that there are no mentions.
 */
import { AtSign } from "lucide-react";
import { useFilterOptions } from "@/entities/stream-filters/options";
import type { NewFilterCondition } from "@/entities/stream-filters/records";
import { useSavedFiltersQuery } from "@/entities/stream-filters/savedFilters";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import type { StreamKey } from "@/entities/streams/cache";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Switch } from "@/shared/ui/Switch";
import { AddFilterCondition } from "./AddFilterCondition";
import { FilterConditionChip } from "./FilterConditionChip";
import { SavedFiltersSection } from "./SavedFiltersSection";

export default function FiltersPanel({ teamId, streamId }: StreamKey) {
  const { t } = useI18n();
  const filtersApi = useStreamFilters(teamId, streamId);
  const filterOptions = useFilterOptions(teamId, streamId);
  const { conditions } = filtersApi.filters;
  // A service that keeps no filters doesn't know mentions in them either.
  const saved = useSavedFiltersQuery(teamId, streamId, { enabled: offers("streamRoutes") });
  const viewerId = useViewerIn(teamId);
  // Finds just the kind of condition that the switch below adds: not excluded, with the viewer as
  // its single value. A condition on the viewer and a colleague together leaves the switch off,
  // and turning it on then adds a condition of its own. The id is needed to take the condition
  // away again when the switch is turned off.
  const ownMention = conditions.find(
    (condition) =>
      "field" in condition &&
      condition.field === "mentioned" &&
      !condition.exclude &&
      condition.values.length === 1 &&
      condition.values[0] === viewerId,
  );
  // Filters carry an enabled flag apart from their conditions, so a condition added while
  // filtering is off would change nothing in the list. Both the picker and the mention switch add
  // through here for that reason.
  const add = (condition: NewFilterCondition) => {
    filtersApi.addCondition(condition);
    filtersApi.setEnabled(true);
  };

  return (
    <>
      <div className="flex h-8 shrink-0 items-center justify-between ps-2 pe-1">
        <h2 className="font-semibold text-sm">{t("Фильтры")}</h2>
        {conditions.length > 0 && (
          <Button variant="link" size="sm" className="px-1" onClick={filtersApi.reset}>
            {t("Сбросить")}
          </Button>
        )}
      </div>
      <div className="flex flex-wrap items-center gap-1.5 px-2 pt-1.5 pb-2.5">
        {conditions.length > 0 ? (
          <ul className="contents">
            {conditions.map((condition) => (
              <FilterConditionChip
                key={condition.id}
                condition={condition}
                filterOptions={filterOptions}
                onRemove={() => filtersApi.removeCondition(condition.id)}
              />
            ))}
          </ul>
        ) : (
          <p className="flex-1 text-muted-foreground text-ui">
            {t("Условий нет — чаты показываются без фильтра")}
          </p>
        )}
        <AddFilterCondition filterOptions={filterOptions} hasMentions={saved.isSuccess} onAdd={add} />
      </div>
      {saved.isSuccess && (
        <>
          {viewerId && (
            // biome-ignore lint/a11y/noLabelWithoutControl: the switch is the control
            <label className="flex h-9 shrink-0 cursor-pointer items-center gap-2 rounded-md px-2 text-sm hover:bg-accent">
              <AtSign aria-hidden className="size-4 text-muted-foreground" />
              <span className="flex-1">{t("Меня упомянули")}</span>
              <Switch
                size="sm"
                checked={ownMention !== undefined}
                onCheckedChange={() =>
                  ownMention
                    ? filtersApi.removeCondition(ownMention.id)
                    : add({ field: "mentioned", operation: "eq", exclude: false, values: [viewerId] })
                }
              />
            </label>
          )}
          <SavedFiltersSection
            teamId={teamId}
            streamId={streamId}
            filtersApi={filtersApi}
            saved={saved.data}
            customFields={filterOptions.customFieldDefs}
          />
        </>
      )}
    </>
  );
}
