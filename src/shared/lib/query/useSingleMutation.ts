import { type UseMutationOptions, type UseMutationResult, useMutation } from "@tanstack/react-query";
import { useRef } from "react";

type Options<Made, Given> = Omit<UseMutationOptions<Made, Error, Given>, "onSettled">;

/**
 * For what must not be made twice: nothing begins while the last one runs. On a slow machine a button is disabled too
 * late to stop the second half of a double click.
 */
export function useSingleMutation<Made, Given = void>(
  options: Options<Made, Given>,
): Pick<UseMutationResult<Made, Error, Given>, "error" | "isPending" | "mutate"> {
  const isRunning = useRef(false);
  const { error, isPending, mutate } = useMutation({
    ...options,
    onSettled() {
      isRunning.current = false;
    },
  });
  return {
    error,
    isPending,
    mutate(...given) {
      if (isRunning.current) return;
      isRunning.current = true;
      mutate(...given);
    },
  };
}
