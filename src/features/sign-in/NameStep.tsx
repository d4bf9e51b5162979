import { LoaderCircle } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { createTextValidator } from "@/shared/lib/text/validators";
import { Button } from "@/shared/ui/Button";
import { ValidatedTextField } from "@/shared/ui/ValidatedTextField";
import { focusOnShow } from "./focusOnShow";
import { StepHeading } from "./StepHeading";

const LONGEST_NAME = 50;

interface NameStepProps {
  submitting: boolean;
  onSubmit: (name: string) => void;
}

/** For who signs in for the first time. */
export function NameStep({ submitting, onSubmit }: NameStepProps) {
  const { t } = useI18n();
  const [name, setName] = useState("");
  const [problem, setProblem] = useState<string | null>(null);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    const verdict = createTextValidator({ maxLength: LONGEST_NAME, requiredMessage: t("Введите имя") })(name);
    if (verdict === true) onSubmit(name.trim());
    else setProblem(verdict);
  };

  return (
    <form onSubmit={submit}>
      <StepHeading title={t("Как вас зовут?")} subtitle={t("Имя увидят коллеги в чатах")} />
      <div className="flex flex-col gap-4">
        <ValidatedTextField
          ref={focusOnShow}
          label={t("Имя")}
          placeholder={t("Имя")}
          autoComplete="name"
          className="h-11 rounded-xl px-3.5 md:text-message"
          value={name}
          error={problem}
          onChange={(event) => {
            setName(event.target.value);
            setProblem(null);
          }}
        />
        <Button type="submit" size="lg" disabled={submitting} className="w-full">
          {submitting && <LoaderCircle className="animate-spin" />}
          {t("Начать")}
        </Button>
      </div>
    </form>
  );
}
