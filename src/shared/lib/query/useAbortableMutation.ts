import { type MutationKey, type UseMutationResult, useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import { isAbortError } from "../async/abort";

interface AbortableMutationOptions<Data, Variables, Context> {
  /** For a hook that moves on to something else: under another key, what waits for the network stays what it was. */
  mutationKey?: MutationKey;
  /** What is changed, where that isn't always the same thing: only calls for one thing cancel each other. */
  targetOf?(variables: Variables): string;
  mutationFn(variables: Variables, signal: AbortSignal): Promise<Data>;
  onMutate?(variables: Variables): Promise<Context> | Context;
  onSuccess?(data: Data, variables: Variables, context: Context | undefined): unknown;
  onError?(error: Error, variables: Variables, context: Context | undefined): unknown;
  onSettled?(): unknown;
}

/** A mutation whose newer call cancels the older one, for things that are switched back and forth. */
export function useAbortableMutation<Data, Variables = void, Context = unknown>({
  mutationKey,
  targetOf,
  mutationFn,
  onMutate,
  onSuccess,
  onError,
  onSettled,
}: AbortableMutationOptions<Data, Variables, Context>): UseMutationResult<Data, Error, Variables, Context> {
  const latest = useRef<Record<string, AbortController>>({}).current;
  return useMutation<Data, Error, Variables, Context>({
    mutationKey,
    async mutationFn(variables) {
      const target = targetOf?.(variables) ?? "";
      latest[target]?.abort();
      const controller = new AbortController();
      latest[target] = controller;
      try {
        return await mutationFn(variables, controller.signal);
      } finally {
        // An older call that ends late must leave the newer one cancellable.
        if (latest[target] === controller) delete latest[target];
      }
    },
    onMutate,
    onSuccess: (data, variables, context) => onSuccess?.(data, variables, context),
    onError(error, variables, context) {
      if (!isAbortError(error)) return onError?.(error, variables, context);
    },
    onSettled: () => onSettled?.(),
  });
}
