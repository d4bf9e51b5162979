import { create } from "zustand";

/** How a menu asks for a dialog that stands elsewhere: the dialog takes the request over and clears it. */
interface RequestState<Request> {
  pending: Request | null;
  request(pending: Request): void;
  consume(): void;
}

export const createRequestStore = <Request>() =>
  create<RequestState<Request>>()((set) => ({
    pending: null,
    request: (pending) => set({ pending }),
    consume: () => set({ pending: null }),
  }));
