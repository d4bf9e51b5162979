import { type UseMutationResult, useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import { isAbortError } from "../async/abort";

interface AbortableMutationOptions<Data, Variables, Context> {
  mutationFn(variables: Variables, signal: AbortSignal): Promise<Data>;
  onMutate?(variables: Variables): Promise<Context> | Context;
  onSuccess?(data: Data, variables: Variables, context: Context | undefined): unknown;
  onError?(error: Error, variables: Variables, context: Context | undefined): unknown;
  onSettled?(): unknown;
}

/** A mutation whose newer call cancels the older one, for things that are switched back and forth. */
export function useAbortableMutation<Data, Variables = void, Context = unknown>({
  mutationFn,
  onMutate,
  onSuccess,
  onError,
  onSettled,
}: AbortableMutationOptions<Data, Variables, Context>): UseMutationResult<Data, Error, Variables, Context> {
  const latest = useRef<AbortController>(null);
  return useMutation<Data, Error, Variables, Context>({
    mutationFn(variables) {
      latest.current?.abort();
      latest.current = new AbortController();
      return mutationFn(variables, latest.current.signal);
    },
    onMutate,
    onSuccess: (data, variables, context) => onSuccess?.(data, variables, context),
    onError(error, variables, context) {
      if (!isAbortError(error)) return onError?.(error, variables, context);
    },
    onSettled: () => onSettled?.(),
  });
}
