import { type QueryClient, type UseMutationResult, useMutation, useQueryClient } from "@tanstack/react-query";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { useTeamsStore } from "./store";

/** Where the viewer was when he asked: he may be elsewhere when the answer comes. */
export interface TeamPlace {
  client: QueryClient;
  teamId: string;
}

/** What a screen adds to a mutation. */
export interface Reactions<Variables, Result = unknown> {
  onSuccess?(result: Result, variables: Variables): void;
  onError?(error: Error, variables: Variables): void;
}

interface Steps<Variables, Result> extends Reactions<Variables, Result> {
  /** Shown at once, before the service has answered. */
  expect?(place: TeamPlace, variables: Variables): void;
  run(place: TeamPlace, variables: Variables): Promise<Result>;
  apply?(place: TeamPlace, result: Result, variables: Variables): void;
  /** The screen hears of the failure when this is done. */
  recover?(place: TeamPlace, variables: Variables): unknown;
}

/** When something is asked for, not when the screen was drawn: the answer belongs to the workspace of that moment. */
export const activeTeam = () => useTeamsStore.getState().activeWorkspaceId ?? "";

/** Changes something of the active workspace. Whoever uses it words its failure. */
export function useTeamMutation<Variables, Result>({
  expect,
  run,
  apply,
  recover,
  onSuccess,
  onError,
}: Steps<Variables, Result>): UseMutationResult<Result, Error, Variables, TeamPlace> {
  const client = useQueryClient();
  const here = (): TeamPlace => ({ client, teamId: activeTeam() });
  return useMutation({
    ...OWN_ERROR_MUTATION,
    onMutate(variables) {
      const place = here();
      expect?.(place, variables);
      return place;
    },
    mutationFn: (variables: Variables) => run(here(), variables),
    onSuccess(result, variables, place) {
      apply?.(place, result, variables);
      onSuccess?.(result, variables);
    },
    async onError(error, variables, place) {
      if (place) await recover?.(place, variables);
      onError?.(error, variables);
    },
  });
}
