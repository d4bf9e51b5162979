/** As the `ref` of a field that was just added: what is typed next replaces the name that it came with. */
export function writeOver(field: HTMLInputElement | null): void {
  field?.focus();
  field?.select();
}
