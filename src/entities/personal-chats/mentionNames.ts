import type { QueryClient } from "@tanstack/react-query";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import { teamRosterMentionLookup } from "@/entities/team-overview/membersStore";
import { findRow } from "@/entities/team-overview/rows";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import { asMemberId } from "@/shared/lib/wire/ids";
import { keys, readChats } from "./listed";
import type { DirectoryUser } from "./records";

/** Whom the texts of a personal chat mention: they need not be in the workspace that is open. */
export const personalMentionLookup =
  (client: QueryClient, chatId: string): MentionNameResolver =>
  (entityType, id) => {
    const chat = findRow(readChats(client), chatId);
    const people = readQueryData<DirectoryUser[]>(client, keys.directory);
    const person = findRow(chat?.users, asMemberId(id)) ?? findRow(people, asMemberId(id));
    return (entityType === "user" && person?.name) || teamRosterMentionLookup(entityType, id);
  };
