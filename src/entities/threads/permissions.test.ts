import { expect, test } from "vitest";
import {
  DEFAULT_THREAD_PERMISSIONS,
  RESTRICTED_THREAD_PERMISSIONS,
  toThreadUiPermissions,
} from "./permissions";

const rights = (isVisible: boolean, isStreamAdmin = false) => ({
  ...(isVisible ? DEFAULT_THREAD_PERMISSIONS : RESTRICTED_THREAD_PERMISSIONS),
  isStreamAdmin,
  isTeamAdmin: false,
});

test.each([
  ["a member manages people, but not what others wrote", rights(true), true, false],
  ["an admin also deletes what others wrote", rights(true, true), true, true],
  ["nobody may do anything while his rights are loading", rights(false, true), false, false],
])("in a stream's chat %s", (_promise, access, mayManage, mayDelete) => {
  expect(toThreadUiPermissions(access)).toEqual({
    ...(mayManage ? DEFAULT_THREAD_PERMISSIONS : RESTRICTED_THREAD_PERMISSIONS),
    canAssignResponsible: mayManage,
    canRemoveParticipants: mayManage,
    canDeleteOthersMessages: mayDelete,
  });
});
