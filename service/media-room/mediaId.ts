import { randomBytes } from "node:crypto";

/** The client splits some ids at their underscore, so there is only the one. */
export const newMediaId = (kind: "PA" | "RM" | "TR"): string => `${kind}_${randomBytes(9).toString("hex")}`;
