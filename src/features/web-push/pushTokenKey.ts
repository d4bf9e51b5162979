/** The token alone: all that the first versions of the client kept. Without it there is nothing to end at a sign-out. */
export const PUSH_TOKEN_KEY = "push:fcm:token";
