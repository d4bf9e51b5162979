import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

/** A title that was refused goes back into its `field`, to be saved again. Where that is gone, a toast says why. */
export function keepRefusedTitle(field: HTMLElement | null, refusal: string, putBack: () => void): void {
  if (field && !field.closest("[data-closed]")) putBack();
  else appToast.error(translate("Название не сохранилось: {{error}}", { error: refusal }));
}
