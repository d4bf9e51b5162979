import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";

/** Whose chats a channel shows: names, numbers and addresses, of which one must fit. */
export function useChannelFilter(teamId: string, channelId: string) {
  const { filters, replaceConditions } = useStreamFilters(teamId, `channel-${channelId}`);
  const contacts = (filters.enabled && filters.conditions[0]?.values) || [];
  return {
    filters,
    contacts,
    /** As the service takes it. */
    filter:
      contacts.length > 0
        ? JSON.stringify({
            field: "contact_value",
            operation: contacts.length > 1 ? "one_of" : "eq",
            values: contacts,
          })
        : null,
    setContacts: (values: readonly string[]) =>
      replaceConditions(
        values.length > 0
          ? [
              {
                id: "contact",
                field: "contact_value",
                exclude: false,
                values: [...values],
                operation: values.length > 1 ? "in" : "eq",
              },
            ]
          : [],
      ),
  };
}
