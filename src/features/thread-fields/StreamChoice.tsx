/*
 * Picks a stream and then one of its statuses within the same open menu. The chosen stream is held
 * in state: while it is null the list shows, then StreamStatusPicker takes its place, and going
 * back sets it to null again. onPick is called just when both are known.
 */
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { DropdownMenuGroup, DropdownMenuItem, DropdownMenuLabel } from "@/shared/ui/DropdownMenu";
import { StreamStatusPicker } from "./StreamStatusPicker";

interface NamedStream {
  id: string;
  /**
   * May be empty; the list then shows a general word instead.
   */
  title: string;
}

interface StreamChoiceProps {
  teamId: string;
  caption: string;
  streams: readonly NamedStream[];
  onPick: (stream: NamedStream, statusId: string) => void;
}

/** Inside of a menu: first a stream, then the status that a chat gets there. */
export function StreamChoice({ teamId, caption, streams, onPick }: StreamChoiceProps) {
  const { t } = useI18n();
  const [stream, setStream] = useState<NamedStream | null>(null);
  if (stream) {
    return (
      <StreamStatusPicker
        teamId={teamId}
        streamId={stream.id}
        streamTitle={stream.title}
        onPick={(statusId) => onPick(stream, statusId)}
        onBack={() => setStream(null)}
      />
    );
  }
  // The items must not close the menu on a click, or the second step would never be seen.
  return (
    <DropdownMenuGroup>
      <DropdownMenuLabel>{caption}</DropdownMenuLabel>
      {streams.map((option) => (
        <DropdownMenuItem key={option.id} closeOnClick={false} onClick={() => setStream(option)}>
          <span className="max-w-64 truncate">{option.title || t("Команда")}</span>
        </DropdownMenuItem>
      ))}
    </DropdownMenuGroup>
  );
}
