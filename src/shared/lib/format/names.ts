export const UNTITLED_TITLE = "Без названия";
export const USER_FALLBACK_NAME = "Пользователь";
