/*
 * Gathers the people, statuses and custom fields that filter conditions of a stream refer to, and
 * decides which custom fields can be used in one.
 */
import { useMemo } from "react";
import { type CustomFieldType, isCustomFieldType } from "@/entities/streams/customFields";
import { useStreamCustomFields, useStreamStatusesQuery } from "@/entities/streams/queries";
import type { CustomFieldDefinition, StreamStatus } from "@/entities/streams/records";
import { isStartDateField } from "@/entities/streams/startDateField";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamMember } from "@/entities/team-overview/records";
import { selectTeamUsers } from "@/entities/team-overview/selectors";

/** What conditions can be made of, and what their ids are called. */
export interface FilterOptions {
  users: readonly TeamMember[];
  statuses: readonly StreamStatus[];
  customFieldDefs: readonly CustomFieldDefinition[];
}

/**
 * One shared array, so that a list without data keeps the same reference between renders. A fresh
 * [] each time would make the useMemo below build a new object on every render.
 */
const NOTHING: never[] = [];

export function useFilterOptions(teamId: string, streamId: string): FilterOptions {
  const users = useTeamOverviewSelect(teamId, selectTeamUsers).data ?? NOTHING;
  const statuses = useStreamStatusesQuery(teamId, streamId).data ?? NOTHING;
  const customFieldDefs = useStreamCustomFields(teamId, streamId);
  return useMemo(() => ({ users, statuses, customFieldDefs }), [users, statuses, customFieldDefs]);
}

export type CustomFilterField = CustomFieldDefinition & { type: CustomFieldType };

/**
 * Disabled fields, fields of a type this client doesn't know and the start date field are dropped.
 * A DATE field can still pass here: isFilterableType is the separate check that turns it down.
 */
export const customFilterFields = (definitions: readonly CustomFieldDefinition[]): CustomFilterField[] =>
  definitions.filter(
    (field): field is CustomFilterField =>
      field.enabled && isCustomFieldType(field.type) && !isStartDateField(field),
  );

/** The service can't compare dates of custom fields yet. */
export const isFilterableType = (type: CustomFieldType) => type !== "DATE" && type !== "DATETIME";
