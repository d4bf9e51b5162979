export interface FilterCondition {
  field?: string;
  field_custom_id?: string | number;
  operation: string;
  values: readonly unknown[];
}

const byText = new Intl.Collator("ru").compare;

/** One text for all ways to write down the same filter: the order of conditions and values says nothing. */
export function filtersSignature(conditions: readonly FilterCondition[] | null | undefined): string {
  const sortable = (conditions ?? []).map(({ field = "", field_custom_id = "", operation, values }) => ({
    field,
    field_custom_id: String(field_custom_id),
    operation,
    // Between 2 and 10 is not between 10 and 2.
    values: operation === "between" ? values : values.toSorted((a, b) => byText(String(a), String(b))),
  }));
  return JSON.stringify(
    sortable.sort(
      (a, b) =>
        byText(a.field, b.field) ||
        byText(a.field_custom_id, b.field_custom_id) ||
        byText(a.operation, b.operation) ||
        byText(a.values.join("|"), b.values.join("|")),
    ),
  );
}
