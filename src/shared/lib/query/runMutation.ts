import type { MutationOptions, QueryClient } from "@tanstack/react-query";

/** A mutation that no component holds: it goes on when the screen that began it is gone. */
export function runMutation<Data, Context>(
  client: QueryClient,
  options: MutationOptions<Data, Error, void, Context>,
): Promise<Data> {
  return client.getMutationCache().build(client, client.defaultMutationOptions(options)).execute();
}
