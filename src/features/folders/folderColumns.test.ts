import { expect, test } from "vitest";
import { parseTeamFolders } from "@/entities/folders/records";
import { boardFolderIdOf, splitFolderColumns } from "./folderColumns";

const all = { id: "all", kind: "ALL", items: [] };
const [work, later] = ["work", "later"].map((id) => ({ id, name: id, kind: "USER", items: [] }));

test.each([
  ["everything without a folder of its own", [work, later], null, ["work", "later"]],
  ["everything, though other folders follow", [all, work, later], null, ["work", "later"]],
  ["the folder that was moved before it", [work, all, later], "work", ["all", "later"]],
  ["everything alone", [all], null, []],
])("on the home page the sidebar lists %s", (_name, folders, listed, beside) => {
  const columns = splitFolderColumns(parseTeamFolders(folders));
  expect(boardFolderIdOf(columns)).toBe(listed);
  expect(columns.columns.map(({ id }) => id)).toEqual(beside);
});
