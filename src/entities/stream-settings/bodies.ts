import { transcriptionToWire } from "@/entities/call-settings/automation";
import { customFieldToWire } from "@/entities/streams/customFields";
import type { StreamPerson, StreamStatus } from "@/entities/streams/records";
import { isStartDateField } from "@/entities/streams/startDateField";
import { toWireEntityId, toWireId } from "@/shared/lib/wire/wireId";
import type { StreamBot, StreamSettings } from "./records";

export function buildStreamCreateBody(settings: StreamSettings): object {
  const { name, isPrivate, isPrivateSupported, digitalUsers } = settings;
  const fields = settings.customFields.filter((field) => !isStartDateField(field));
  return {
    title: name,
    name,
    description: settings.description,
    is_call_recording: settings.isCallRecording,
    is_show_threads_members_only: settings.isShowThreadsMembersOnly,
    admins: adminsToWire(settings.administrators),
    users: peopleToWire(settings.users),
    agents: peopleToWire(settings.agents),
    statuses: statusesToWire(settings.statuses, false),
    custom_fields: [
      { name: "start_date", type: "DATETIME", enabled: true, is_required: false, position: 0 },
      ...fields.map((field, index) => customFieldToWire(field, index + 1, { includeId: false })),
    ],
    ...(digitalUsers.length > 0 && { digital_users: botsToWire(digitalUsers) }),
    ...((isPrivateSupported || isPrivate) && { is_private: isPrivate }),
  };
}

/** Only what differs from `newest`, which the service has; lists whole. */
export function buildStreamPatchBody(settings: StreamSettings, newest: StreamSettings): object {
  const [next, before] = [toWire(settings), toWire(newest)];
  return Object.fromEntries(
    Object.entries(next).filter(([key, value]) => !isSame(value, before[key as keyof typeof before])),
  );
}

/** Whether anything is unsaved. */
export function streamSettingsChanged(a: StreamSettings, b: StreamSettings): boolean {
  return (Object.keys(a) as (keyof StreamSettings)[]).some((key) => !isSame(a[key], b[key]));
}

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

function toWire(settings: StreamSettings) {
  const { name, isPrivateSupported, callAutomation } = settings;
  return {
    title: name,
    name,
    description: settings.description,
    is_private: isPrivateSupported ? settings.isPrivate : undefined,
    is_call_recording: settings.isCallRecording,
    is_call_video_recording: callAutomation?.isVideoRecording,
    is_call_transcription: callAutomation?.isTranscription,
    call_transcription: callAutomation && transcriptionToWire(callAutomation.transcription),
    is_show_threads_members_only: settings.isShowThreadsMembersOnly,
    admins: adminsToWire(settings.administrators),
    users: peopleToWire(settings.users),
    agents: peopleToWire(settings.agents),
    digital_users: botsToWire(settings.digitalUsers),
    statuses: statusesToWire(settings.statuses, true),
    custom_fields: settings.customFields.map((field, index) =>
      customFieldToWire(field, index, { includeId: true }),
    ),
  };
}

const adminsToWire = (people: readonly StreamPerson[]) =>
  people.map(({ id }) => ({ id: toWireId(id), user_id: toWireId(id) }));

const peopleToWire = (people: readonly StreamPerson[]) => people.map(({ id }) => ({ id: toWireId(id) }));

const botsToWire = (bots: readonly StreamBot[]) => bots.map(({ id, role }) => ({ id, role }));

function statusesToWire(statuses: readonly StreamStatus[], includeId: boolean): object[] {
  return statuses.map((status, position) => {
    const id = includeId ? toWireEntityId(status.id) : null;
    return {
      ...(id !== null && { id }),
      name: status.name,
      color: status.color,
      position,
      ...(!status.enabled && { enabled: false }),
      is_done_threads: isDoneStatus(status),
    };
  });
}

/** Older services don't say it, and the name does. */
const isDoneStatus = ({ isDoneThreads, name }: StreamStatus): boolean =>
  isDoneThreads ?? /готово|done/i.test(name);
