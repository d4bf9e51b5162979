import { useMutation } from "@tanstack/react-query";
import { useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { isAbortError } from "@/shared/lib/async/abort";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { backToWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import type { createRequestStore } from "@/shared/lib/react/createRequestStore";
import { isPathInside } from "@/shared/lib/routes/parsers";
import { homePath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";

type Words<Request> = string | ((request: Request) => string);

interface FarewellDialogProps<Request> {
  store: ReturnType<typeof createRequestStore<Request>>;
  title: Words<Request>;
  describe(request: Request): string;
  confirmLabel: string;
  perform(request: Request): Promise<unknown>;
  errorText(error: unknown): string;
  doneText: Words<Request>;
  /** The page of what is gone then; what is below it goes too. */
  pathOf(request: Request): string;
  /** Where who stood there is led. */
  nextPath?: string;
}

/** Asks whether the viewer really wants to be without a chat or a stream, whichever menu he chose that in. */
export function FarewellDialog<Request>({
  store,
  title,
  describe,
  confirmLabel,
  perform,
  errorText,
  doneText,
  pathOf,
  nextPath = homePath(),
}: FarewellDialogProps<Request>) {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const { pending, consume } = store();
  // What was asked last stays to leave the screen as it came.
  const [request, setRequest] = useState(pending);
  if (pending && pending !== request) setRequest(pending);

  const { mutate, isPending, error, variables } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: perform,
    onSuccess(_, done) {
      if (store.getState().pending === done) consume();
      appToast.success(wordsFor(done, doneText));
      if (isPathInside(pathname, pathOf(done))) void navigate(nextPath, { replace: true });
    },
  });
  if (!request) return null;
  const isOfThis = variables === request;
  return (
    <ConfirmDialog
      isOpen={pending !== null}
      title={wordsFor(request, title)}
      description={describe(request)}
      confirmLabel={confirmLabel}
      isConfirmLoading={isPending && isOfThis}
      errorMessage={error && isOfThis && !isAbortError(error) ? errorText(error) : null}
      // The row or the menu that asked is gone with the chat.
      finalFocus={() => (isOfThis ? backToWriting() : !wasLastInputFinger())}
      onConfirm={() => mutate(request)}
      onCancel={consume}
    />
  );
}

function wordsFor<Request>(request: Request, words: Words<Request>): string {
  return typeof words === "string" ? words : words(request);
}
