import { phoneStateLabel } from "@/entities/call-invites/texts";
import type { CallEntry, PhoneState } from "@/entities/calls/store";
import type { TeamMember } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { isIdentityOfUser, userIdFromParticipantId } from "@/shared/lib/call-media/identities";
import type { CallPicture } from "@/shared/lib/call-media/useCallPictures";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Somebody on the stage. All single values, so that a picture is drawn again only when one of them changes. */
export interface StagePerson extends Pick<CallParticipant, "id" | "name" | "avatarUrl" | "isPhone"> {
  isSelf: boolean;
  /** Came by a link, and has no chats in the workspace. */
  isGuest: boolean;
  isMuted: boolean;
  /** Hears nobody. */
  isAudioMuted: boolean;
  /** How far the person's telephone has been dialled; missing while he can speak. */
  phoneNote?: string | null;
  /** Missing until the media room has shown the person. */
  picture?: CallPicture;
}

/** In the order of joining: nobody jumps. */
export function peopleOnStage(
  participants: readonly CallParticipant[],
  pictures: readonly CallPicture[],
  viewerId: MemberId,
  phoneStates: CallEntry["phoneStates"] = {},
  /** Of the workspace; missing for personal calls. */
  members?: readonly TeamMember[],
): StagePerson[] {
  return participants.map(({ id, name, avatarUrl, isPhone, isMuted = false, isAudioMuted = false }) => {
    const userId = userIdFromParticipantId(id);
    return {
      id,
      name,
      avatarUrl,
      isPhone,
      isMuted,
      isAudioMuted,
      phoneNote: phoneNoteOf(phoneStates[userId ?? ""]),
      isSelf: isIdentityOfUser(id, viewerId),
      isGuest: members !== undefined && userId !== null && !findRow(members, userId),
      picture: pictures.find(({ participantId }) => participantId === id),
    };
  });
}

export const phoneNoteOf = (phone: PhoneState | undefined): string | null =>
  phone && phone.state !== "answered" ? phoneStateLabel(phone.state, phone.reason) : null;
