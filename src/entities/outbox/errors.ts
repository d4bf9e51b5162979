import type { ThreadMessage } from "@/entities/messages/records";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

/** The message wasn't sent, and can't be as it is: whoever wrote it gets it back. */
export class GivenBackError extends ToldError {}

/** The service refused. The message tells the user why, so that no other sentence is needed. */
export class RefusedError extends ToldError {}

/** While a correction waited for the network, another device has changed the message: its words stay. */
export class OutdatedEditError extends RefusedError {
  constructor(name: string) {
    super(
      translate("Сообщение «{{name}}» изменилось, пока не было сети — ваша правка не отправлена", { name }),
    );
  }
}

/** The file was changed or deleted since it was chosen, and browsers don't read it any more. */
export class FileGoneError extends GivenBackError {
  override readonly name = "FileGoneError";

  constructor(readonly file: File) {
    super(translate("Файл «{{name}}» изменили или удалили — прикрепите его заново", { name: file.name }));
  }
}

/** The thread was moved out of its stream before a message arrived there. */
export class ThreadLeftStreamSendError extends GivenBackError {
  override readonly name = "ThreadLeftStreamSendError";

  constructor(
    readonly streamId: string | null,
    cause?: unknown,
  ) {
    super(translate("Чат убрали из команды — откройте его заново и повторите"), { cause });
  }
}

/** Nothing answered, or an earlier message still waits: this one goes out by itself once the line carries it. */
export class WaitsForNetworkError extends ToldError {
  override readonly name = "WaitsForNetworkError";

  constructor(cause?: unknown) {
    super(translate("Нет сети — уйдёт само, когда появится"), { cause });
  }
}

/** An edit was refused, and somebody else had changed the message by then: their version stays. */
export class ConcurrentEditYieldedError extends Error {
  override readonly name = "ConcurrentEditYieldedError";

  constructor(
    readonly messageId: string,
    readonly remoteVersion: ThreadMessage,
  ) {
    super(`Concurrent edit yielded for message ${messageId}`);
  }
}
