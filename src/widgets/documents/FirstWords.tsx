import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

interface FirstWordsProps {
  text: string;
  onChange: (text: string) => void;
}

/** Takes what is written in a new document until its editor has loaded. Each line is a paragraph. */
export function FirstWords({ text, onChange }: FirstWordsProps) {
  const { t } = useI18n();
  const [isEmpty] = useState(text === "");
  if (!isEmpty) return null;
  return (
    <textarea
      aria-label={t("Текст документа")}
      className="field-sizing-content resize-none bg-transparent text-message leading-[1.6] outline-none"
      onChange={({ target }) => onChange(target.value.replace(/\n+/g, "\n\n"))}
    />
  );
}
