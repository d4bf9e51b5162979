import { configureWithTeamToken } from "./withTeamToken";

/** For tests: every call of a workspace then carries this token. */
export function provideTestToken(token = "token"): void {
  const fetchToken = async () => token;
  configureWithTeamToken({
    fetchTeamToken: fetchToken,
    fetchTeamTokenFresh: fetchToken,
    invalidateTeamToken() {},
  });
}
