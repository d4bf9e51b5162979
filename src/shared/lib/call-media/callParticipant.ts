/** Somebody in a call: a person, a guest, an agent, a channel or a phone. */
export interface CallParticipant {
  id: string;
  name: string;
  avatarUrl?: string | null;
  /** The microphone is off. */
  isMuted?: boolean;
  /** The participant has turned off what he hears. */
  isAudioMuted?: boolean;
  isPhone?: true;
}

export function sameCallRoster(a: readonly CallParticipant[], b: readonly CallParticipant[]): boolean {
  return a.length === b.length && a.every((one, at) => isSame(one, b[at]));
}

function isSame(a: CallParticipant, b: CallParticipant | undefined): boolean {
  return (
    a.id === b?.id &&
    a.name === b.name &&
    (a.avatarUrl ?? null) === (b.avatarUrl ?? null) &&
    a.isMuted === b.isMuted &&
    a.isAudioMuted === b.isAudioMuted &&
    a.isPhone === b.isPhone
  );
}
