import { type ReactNode, useMemo } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useNewcomers } from "@/entities/team-overview/useNewcomers";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MemberId } from "@/shared/lib/wire/ids";
import { Button } from "@/shared/ui/Button";
import { MultiSelect } from "@/shared/ui/pickers/MultiSelect";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";
import { areValidItemTexts, ItemDescriptionField, ItemNameField } from "./ItemTextFields";

interface ItemValues {
  name: string;
  description: string;
  adminIds: MemberId[];
}

interface FieldTexts {
  title: string;
  placeholder: string;
}

interface CatalogItemFormProps {
  teamId: string;
  /** Begins the ids of its sections. */
  prefix: string;
  name: FieldTexts;
  description: FieldTexts;
  adminsHint: string;
  values: ItemValues;
  change: (patch: Partial<ItemValues>) => void;
  /** Besides the texts, all that is needed is there. */
  isComplete: boolean;
  isBusy: boolean;
  submitLabel: string;
  onSubmit: () => void;
  error: string | null;
  /** Beside the button that submits. */
  actions?: ReactNode;
  /** What only this kind of thing has. */
  children: ReactNode;
}

/** What can be set of something that a workspace takes from a catalog. */
export function CatalogItemForm({
  teamId,
  prefix,
  name,
  description,
  adminsHint,
  values,
  change,
  isComplete,
  isBusy,
  submitLabel,
  onSubmit,
  error,
  actions,
  children,
}: CatalogItemFormProps) {
  const { t } = useI18n();
  const canSubmit = areValidItemTexts(values) && isComplete && !isBusy;
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        if (canSubmit) onSubmit();
      }}
    >
      <SettingsCard>
        <SettingsSection id={`${prefix}-name`} title={name.title}>
          <ItemNameField
            aria-label={name.title}
            placeholder={name.placeholder}
            value={values.name}
            onChange={(name) => change({ name })}
          />
        </SettingsSection>
        <SettingsSection id={`${prefix}-description`} title={description.title}>
          <ItemDescriptionField
            aria-label={description.title}
            placeholder={description.placeholder}
            value={values.description}
            onChange={(description) => change({ description })}
          />
        </SettingsSection>
        {children}
        <SettingsSection id={`${prefix}-admins`} title={t("Администраторы")} subtitle={adminsHint}>
          <PeopleSelect
            teamId={teamId}
            placeholder={t("Выберите администраторов")}
            selectedIds={values.adminIds}
            onChange={(adminIds) => change({ adminIds })}
          />
        </SettingsSection>
        <SettingsSection id={`${prefix}-actions`} title={t("Действия")}>
          <div className="flex flex-wrap gap-2">
            <Button type="submit" disabled={!canSubmit} aria-busy={isBusy}>
              {submitLabel}
            </Button>
            {actions}
          </div>
          {error && (
            <p role="alert" className="mt-3 text-destructive text-sm">
              {error}
            </p>
          )}
        </SettingsSection>
      </SettingsCard>
    </form>
  );
}

interface PeopleSelectProps {
  teamId: string;
  label?: string;
  placeholder: string;
  selectedIds: string[];
  onChange: (ids: string[]) => void;
}

/** Of the workspace. */
export function PeopleSelect({ teamId, ...select }: PeopleSelectProps) {
  useNewcomers(teamId);
  const { data: users } = useTeamOverviewSelect(teamId, selectTeamUsers);
  const people = useMemo(
    () => (users ?? []).map(({ id, name }) => ({ id, label: name || `User ${id}` })),
    [users],
  );
  return <MultiSelect {...select} options={people} />;
}
