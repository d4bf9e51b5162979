import { createRequestStore } from "@/shared/lib/react/createRequestStore";

/** The message that is to go into outside channels, once these are chosen. */
export const usePublishRequests = createRequestStore<string>();
