/*
 * Asks for a new username, or for giving up the present one. The dialog guards closing, while the
 * form inside holds the typed text and the last refusal. What is typed is normalized on each
 * render, and that form, not the raw text, is compared, checked and saved. Saving is the caller's:
 * its promise closes the dialog when it resolves and puts an error text in place of the rule when
 * it rejects.
 */
import { type FormEvent, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { InputGroup, InputGroupAddon, InputGroupInput } from "@/shared/ui/InputGroup";
import { isValidUsername, normalizeUsername, USERNAME_RULE, usernameErrorText } from "./usernameRule";

interface UsernameDialogProps {
  isOpen: boolean;
  /**
   * Null where there is no username yet; the form then starts empty and offers no removal.
   */
  current: string | null;
  /**
   * While true, the buttons are disabled, and neither Escape nor a click outside closes the
   * dialog, so a refusal still has a form to appear in.
   */
  isSaving: boolean;
  /** With an empty text the username is given up. */
  onSave: (username: string) => Promise<unknown>;
  onClose: () => void;
}

/**
 * The form is keyed by the current username. Its text is read from there only on mount, so a
 * changed username needs a new form to show up in the field.
 */
export function UsernameDialog({ isOpen, onClose, isSaving, ...rest }: UsernameDialogProps) {
  const { t } = useI18n();
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && !isSaving && onClose()}>
      <DialogContent showCloseButton={false} className="sm:max-w-md">
        <div className="flex flex-col gap-1">
          <DialogTitle>Username</DialogTitle>
          <DialogDescription>
            {t("По username вас найдут в поиске даже те, с кем у вас нет общих чатов")}
          </DialogDescription>
        </div>
        <UsernameForm key={rest.current} isSaving={isSaving} onClose={onClose} {...rest} />
      </DialogContent>
    </Dialog>
  );
}

function UsernameForm({ current, isSaving, onSave, onClose }: Omit<UsernameDialogProps, "isOpen">) {
  const { t } = useI18n();
  const [typed, setTyped] = useState(current ?? "");
  const [refusal, setRefusal] = useState<string | null>(null);
  const username = normalizeUsername(typed);
  const isUnchanged = username === (current ?? "");
  // An empty field isn't marked as wrong, though it can't be saved from here unless there was no
  // username to begin with.
  const isWrong = username !== "" && !isValidUsername(username);

  // Used by both submitting and removal, the latter with an empty text. The old refusal goes
  // first, so that it doesn't stand beside a new attempt. onClose comes after the await and is
  // skipped on a rejection, which keeps the typed text.
  const save = async (value: string) => {
    if (isSaving) return;
    setRefusal(null);
    try {
      await onSave(value);
      onClose();
    } catch (error) {
      setRefusal(usernameErrorText(error));
    }
  };
  // Enter submits too, so the check is made here as well as on the button. An unchanged name
  // closes the dialog without a request.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isUnchanged) onClose();
    else if (isValidUsername(username)) void save(username);
  };

  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <div>
        <InputGroup className="max-md:h-touch">
          <InputGroupAddon>@</InputGroupAddon>
          <InputGroupInput
            aria-label="Username"
            aria-invalid={isWrong || refusal !== null}
            aria-describedby="username-rule"
            placeholder="username"
            autoComplete="off"
            autoCapitalize="none"
            spellCheck={false}
            // One more than a username has, for the "@" that many type.
            maxLength={33}
            value={typed}
            onChange={({ target }) => {
              // The refusal was about the former text, so typing brings the rule back.
              setTyped(target.value);
              setRefusal(null);
            }}
          />
        </InputGroup>
        <p
          id="username-rule"
          role={refusal ? "alert" : undefined}
          className={`mt-1.5 text-xs ${refusal || isWrong ? "text-destructive" : "text-muted-foreground"}`}
        >
          {refusal ?? t(USERNAME_RULE)}
        </p>
        {current && (
          <p className="mt-2 text-muted-foreground text-xs">
            {t(
              "После смены или удаления прежний username 30 дней остаётся за вами: никто другой его не займёт",
            )}
          </p>
        )}
      </div>
      <DialogFooter>
        {current && (
          <Button
            variant="ghost"
            disabled={isSaving}
            className="text-destructive max-md:h-touch sm:mr-auto"
            onClick={() => void save("")}
          >
            {t("Удалить username")}
          </Button>
        )}
        <Button variant="ghost" disabled={isSaving} className="max-md:h-touch" onClick={onClose}>
          {t("Отмена")}
        </Button>
        <Button
          type="submit"
          disabled={isSaving || !(isUnchanged || isValidUsername(username))}
          className="max-md:h-touch"
        >
          {t("Сохранить")}
        </Button>
      </DialogFooter>
    </form>
  );
}
