import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";

/** The message wasn't sent, and can't be as it is: whoever wrote it gets it back. */
export class GivenBackError extends ToldError {}

/** The service refused. The message tells the user why, so that no other sentence is needed. */
export class RefusedError extends ToldError {}

/** What the service itself has said. */
export const reasonOf = (error: unknown): unknown => (error instanceof RefusedError ? error.cause : error);

/** By the time of a correction another device has changed the message: that version stays. */
export class ConcurrentEditYieldedError extends RefusedError {
  override readonly name = "ConcurrentEditYieldedError";

  constructor(messageName: string) {
    super(
      translate("Сообщение «{{name}}» изменено другим участником — ваша правка отменена.", {
        name: messageName,
      }),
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
