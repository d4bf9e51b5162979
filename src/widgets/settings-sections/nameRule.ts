export const NAME_MAX_LENGTH = 50;

/** What is wrong with a name that was typed, without the blanks around it. */
export function nameProblem(name: string): string | null {
  if (!name) return "Имя не может быть пустым";
  return /^[\p{L}\s-]+$/u.test(name) ? null : "Используйте только буквы, пробелы и дефисы";
}
