import { asText } from "@/shared/lib/wire/fields";
import { filledText, kind, listOf, type Parsed, record } from "@/shared/lib/wire/record";

/** Who writes down what is said in calls. */
export type TranscriptionSetting = Parsed<typeof parseTranscriptionSetting>;
export const parseTranscriptionSetting = record({
  provider: filledText("provider"),
  model: filledText("model"),
  /** Null: the language is found out by listening. */
  languages: listOf(asText)("languages").orNull,
});

/** The key alone says that the service knows the setting. */
const setting = kind((value) => (value === undefined ? null : value === true));

/** Of a stream, a chat or a bridge. All three absent: the service automates no calls there. */
export const callSettingFields = {
  isCallVideoRecording: setting("is_call_video_recording").optional,
  isCallTranscription: setting("is_call_transcription").optional,
  callTranscription: kind(parseTranscriptionSetting)("call_transcription").nullable,
};
