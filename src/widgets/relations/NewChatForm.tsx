/*
 * Asks for a stream and a title and hands both to onSubmit. The form is controlled: it keeps no
 * state, and each edit goes out through onDraft as a whole new draft, so the parent decides how
 * long the input lives.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Input } from "@/shared/ui/Input";
import { OptionSelect, PickerForm } from "./PickerForm";

export interface StreamOption {
  id: string;
  title: string;
}

/** Kept while one looks at the other steps of a picker. */
export interface NewChat {
  /**
   * Null until a stream is chosen, which keeps the form from being submitted.
   */
  streamId: string | null;
  title: string;
}

interface NewChatFormProps {
  caption: string;
  streams: readonly StreamOption[];
  draft: NewChat;
  isBusy: boolean;
  onDraft: (draft: NewChat) => void;
  onBack: () => void;
  onSubmit: (streamId: string, title: string) => void;
}

/** Makes a chat in a stream, to be related to at once. */
export function NewChatForm({
  caption,
  streams,
  draft,
  isBusy,
  onDraft,
  onBack,
  onSubmit,
}: NewChatFormProps) {
  const { t } = useI18n();
  // Trimmed for the check and for submitting, while the field shows the raw draft, so a space
  // between two words can be typed. A title of three spaces becomes empty here and leaves the
  // button disabled.
  const title = draft.title.trim();
  const { streamId } = draft;
  return (
    <PickerForm
      caption={caption}
      submitText={t("Создать")}
      isReady={streamId !== null && title !== "" && !isBusy}
      onBack={onBack}
      onSubmit={() => streamId && onSubmit(streamId, title)}
    >
      <OptionSelect
        options={streams.map(({ id, title }) => ({ id, name: title }))}
        value={streamId}
        placeholder={t("Выберите команду")}
        onChange={(streamId) => onDraft({ ...draft, streamId })}
      />
      <Input
        value={draft.title}
        maxLength={255}
        placeholder={t("Название чата")}
        aria-label={t("Название чата")}
        onChange={({ target }) => onDraft({ ...draft, title: target.value })}
      />
    </PickerForm>
  );
}
