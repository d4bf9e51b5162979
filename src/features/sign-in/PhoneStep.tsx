import { LoaderCircle } from "lucide-react";
import { type ClipboardEvent, type FormEvent, useCallback, useLayoutEffect, useRef, useState } from "react";
import { hasSystemEmoji } from "@/features/emoji/emojiSupport";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { digitsOf } from "@/shared/lib/text/plainDigits";
import { Button } from "@/shared/ui/Button";
import { InputGroup, InputGroupAddon, InputGroupInput } from "@/shared/ui/InputGroup";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import { BackButton } from "./BackButton";
import { findCountry, SIGN_IN_COUNTRIES, type SignInCountry } from "./countries";
import { focusOnShow } from "./focusOnShow";
import {
  cleanNationalDigits,
  dropTypedCountryCode,
  formatNationalNumber,
  fullPhoneNumber,
  isValidSignInPhone,
  maskPlaceholder,
  nationalPart,
  readPastedNumber,
} from "./phoneNumber";
import { StepHeading } from "./StepHeading";

interface PhoneStepProps {
  country: SignInCountry;
  onCountryChange: (country: SignInCountry) => void;
  initialPhone: string;
  submitting: boolean;
  errorMessage?: string;
  retryLeftSec: number;
  onSubmit: (fullPhone: string) => void;
  onBack?: () => void;
}

export function PhoneStep({
  country,
  onCountryChange,
  initialPhone,
  submitting,
  errorMessage,
  retryLeftSec,
  onSubmit,
  onBack,
}: PhoneStepProps) {
  const { t } = useI18n();
  const [digits, setDigits] = useState(() => nationalPart(initialPhone, country));
  const field = useCaretBehindDigits();
  const phone = fullPhoneNumber(digits, country);
  const canSubmit = isValidSignInPhone(phone) && !submitting && retryLeftSec === 0;
  const names = Object.fromEntries(
    // A system without emoji would draw two empty boxes, and our own font has no flags.
    SIGN_IN_COUNTRIES.map(({ id, flag, name }) => [
      id,
      hasSystemEmoji() ? `${flag}\u00a0\u00a0${t(name)}` : t(name),
    ]),
  );

  const chooseCountry = (id: string | null) => {
    const chosen = findCountry(id);
    if (!chosen) return;
    onCountryChange(chosen);
    setDigits("");
  };

  const paste = (event: ClipboardEvent<HTMLInputElement>) => {
    const pasted = readPastedNumber(event.clipboardData.getData("text"), country);
    if (!pasted) return;
    event.preventDefault();
    if (pasted.country !== country) onCountryChange(pasted.country);
    setDigits(pasted.digits);
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (canSubmit) onSubmit(phone);
  };

  return (
    <form onSubmit={submit}>
      <StepHeading title={t("Вход по номеру телефона")} />
      <div className="flex flex-col gap-3">
        <Select items={names} value={country.id} onValueChange={chooseCountry}>
          <SelectTrigger
            aria-label={t("Страна")}
            className="h-11 w-full rounded-xl px-3.5 text-base md:text-message"
          >
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {SIGN_IN_COUNTRIES.map(({ id }) => (
              <SelectItem key={id} value={id}>
                {names[id]}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        <InputGroup dir="ltr" className="h-11 rounded-xl">
          <InputGroupAddon className="pl-3.5 text-base md:text-message">+{country.dial}</InputGroupAddon>
          <InputGroupInput
            ref={field.ref}
            type="tel"
            autoComplete={country.dial ? "tel-national" : "tel"}
            aria-label={t("Номер телефона")}
            aria-invalid={errorMessage ? true : undefined}
            aria-describedby={errorMessage && "phone-error"}
            placeholder={maskPlaceholder(country) || t("Код страны и номер")}
            value={formatNationalNumber(digits, country)}
            className="h-full text-base md:text-message"
            onPaste={paste}
            onChange={({ currentTarget }) => {
              field.keepCaret(currentTarget);
              setDigits(dropTypedCountryCode(cleanNationalDigits(currentTarget.value, country), country));
            }}
          />
        </InputGroup>
        {errorMessage && (
          <p id="phone-error" role="alert" className="text-destructive text-ui">
            {errorMessage}
          </p>
        )}
        <Button type="submit" size="lg" disabled={!canSubmit} className="mt-1 w-full tabular-nums">
          {submitting && <LoaderCircle className="animate-spin" />}
          {retryLeftSec > 0 ? t("Повторите через {{sec}} с", { sec: retryLeftSec }) : t("Получить код")}
        </Button>
        {onBack && <BackButton onClick={onBack} />}
      </div>
    </form>
  );
}

/** The separators come and go while one types, and without this a correction in the middle throws the caret to the end. */
function useCaretBehindDigits() {
  const field = useRef<HTMLInputElement | null>(null);
  const digitsBefore = useRef<number | null>(null);

  useLayoutEffect(() => {
    if (digitsBefore.current === null || !field.current) return;
    const { value } = field.current;
    const [before] = value.match(new RegExp(`^(\\D*\\d){${digitsBefore.current}}`)) ?? [value];
    field.current.setSelectionRange(before.length, before.length);
    digitsBefore.current = null;
  });

  return {
    ref: useCallback((node: HTMLInputElement | null) => {
      field.current = node;
      focusOnShow(node);
    }, []),
    keepCaret({ value, selectionStart }: HTMLInputElement) {
      digitsBefore.current = digitsOf(value.slice(0, selectionStart ?? value.length)).length;
    },
  };
}
