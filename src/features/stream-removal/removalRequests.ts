import { createRequestStore } from "@/shared/lib/react/createRequestStore";

export interface StreamRequest {
  teamId: string;
  streamId: string;
  streamName: string;
}

export const useStreamDeleteRequestStore = createRequestStore<StreamRequest>();
export const useStreamLeaveRequestStore = createRequestStore<StreamRequest>();
