import { RU_DICTIONARY } from "./ru";

/** Too many for the start: they come with what shows them. */
Object.assign(RU_DICTIONARY, {
  "{{count}} списание_few": "{{count}} списания",
  "{{count}} списание_many": "{{count}} списаний",

  "{{count}} платёж_few": "{{count}} платежа",
  "{{count}} платёж_many": "{{count}} платежей",

  токен_few: "токена",
  токен_many: "токенов",
  токен_other: "токена",
});
