import { putIntoComposer } from "@/entities/drafts/putIntoComposer";
import { toFieldText } from "@/entities/messages/text";
import { translate } from "@/shared/lib/i18n/translate";
import { hasVisibleText } from "@/shared/lib/text/hasVisibleText";
import { appToast } from "@/shared/lib/toast";
import { assistantAddition } from "@/widgets/composer-apps/assistantText";
import { ComposerAppShareDialog } from "@/widgets/composer-apps/ComposerAppShareDialog";
import { ComposerAssistantDialog } from "@/widgets/composer-apps/ComposerAssistantDialog";
import type { Composer } from "./composerOf";
import { useComposer } from "./useComposer";
import type { ComposerAppsState } from "./useComposerApps";

const TAKE_BACK_MS = 15_000;

/** What apps do for the message that is being written. */
export function ComposerApps({ assistant, assistPlace, isSharing, shareTarget, close }: ComposerAppsState) {
  const composer = useComposer();
  return (
    <>
      {assistPlace && (
        <ComposerAssistantDialog
          item={assistant}
          place={assistPlace}
          onText={(text, replaces) => (replaces ? replaceText(composer, text) : addText(composer, text))}
          onFiles={composer.actions.handleFilesDropped}
          onClose={close}
        />
      )}
      {shareTarget && (
        <ComposerAppShareDialog
          isOpen={isSharing}
          target={shareTarget}
          onSend={(text) => void composer.sendAside(text, [], { staysHere: true })}
          onClose={close}
        />
      )}
    </>
  );
}

function addText({ text }: Composer, given: string): void {
  const { length } = text.store.getState().text;
  text.replaceRange(length, length, assistantAddition(text.store.getState().text, given));
}

/** What the person has written can be taken back. */
function replaceText({ text, key }: Composer, given: string): void {
  const { text: written, mentions } = text.store.getState();
  const next = toFieldText(given);
  if (next === written) return;
  text.replaceRange(0, written.length, next);
  if (!hasVisibleText(written)) return;
  appToast.withAction("info", translate("Приложение заменило ваш текст"), {
    duration: TAKE_BACK_MS,
    action: {
      label: translate("Вернуть"),
      onClick() {
        if (text.store.getState().text === next) text.load({ text: written, mentions });
        else putIntoComposer(key, { text: written, mentions });
      },
    },
  });
}
