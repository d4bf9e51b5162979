import { RU_DICTIONARY } from "./ru";

Object.assign(RU_DICTIONARY, {
  "{{count}} участник редактирует…_few": "{{count}} участника редактируют…",
  "{{count}} участник редактирует…_many": "{{count}} участников редактируют…",
});
