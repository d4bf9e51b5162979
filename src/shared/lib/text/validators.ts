import { translate } from "../i18n/translate";

/** True, or the message to show. */
export type TextValidator = (value: string) => true | string;

interface TextRules {
  required?: boolean;
  maxLength?: number;
  pattern?: RegExp;
  requiredMessage?: string;
  maxLengthMessage?: string;
  patternMessage?: string;
}

/** Checks the text without the spaces around it. Default messages follow the interface language. */
export function createTextValidator(rules: TextRules = {}): TextValidator {
  const { required = true, maxLength, pattern } = rules;
  return (value) => {
    const text = value.trim();
    if (!text) return required ? (rules.requiredMessage ?? translate("Поле не может быть пустым")) : true;
    if (maxLength !== undefined && text.length > maxLength) {
      return rules.maxLengthMessage ?? translate("Максимум {{count}} символ", { count: maxLength });
    }
    if (pattern && text.search(pattern) < 0) return rules.patternMessage ?? translate("Неверный формат");
    return true;
  };
}

/** For what is typed into a name: it can't begin with a space, but a space between words can still be typed. */
export const stripLeadingWhitespace = (text: string) => text.trimStart();
