import type { ComponentProps } from "react";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { createTextValidator, stripLeadingWhitespace } from "@/shared/lib/text/validators";
import { ValidatedTextField } from "@/shared/ui/ValidatedTextField";

const MAX_NAME = 100;
const MAX_DESCRIPTION = 255;

const nameValidator = () =>
  createTextValidator({ maxLength: MAX_NAME, requiredMessage: translate("Название не может быть пустым") });
const descriptionValidator = () =>
  createTextValidator({
    maxLength: MAX_DESCRIPTION,
    requiredMessage: translate("Описание не может быть пустым"),
  });

export const areValidItemTexts = ({ name, description }: { name: string; description: string }): boolean =>
  nameValidator()(name) === true && descriptionValidator()(description) === true;

interface ItemTextFieldProps extends Omit<ComponentProps<typeof ValidatedTextField>, "onChange"> {
  value: string;
  onChange: (text: string) => void;
}

export function ItemNameField({ onChange, ...rest }: ItemTextFieldProps) {
  const { t } = useI18n();
  return (
    <ValidatedTextField
      aria-label={t("Название")}
      maxLength={MAX_NAME}
      validate={nameValidator()}
      onValueChange={(text) => onChange(stripLeadingWhitespace(text))}
      {...rest}
    />
  );
}

export function ItemDescriptionField({ onChange, ...rest }: ItemTextFieldProps) {
  const { t } = useI18n();
  return (
    <ValidatedTextField
      aria-label={t("Описание")}
      maxLength={MAX_DESCRIPTION}
      validate={descriptionValidator()}
      onValueChange={(text) => onChange(stripLeadingWhitespace(text))}
      {...rest}
    />
  );
}
