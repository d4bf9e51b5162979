import { createElement, Fragment, type ReactNode } from "react";
import { useI18n } from "./useI18n";

/** A text with an element in the place of each tag: `text="Нажмите <icon/>"`, `elements={{ icon: <Share /> }}`. */
export function TranslatedRichText({
  text,
  elements,
}: {
  text: string;
  elements: Record<string, ReactNode>;
}) {
  const { t } = useI18n();
  // Every second part is the name of a tag.
  const parts = t(text).split(/<(\w+)\s*\/>/);
  return createElement(Fragment, null, ...parts.map((part, index) => (index % 2 ? elements[part] : part)));
}
