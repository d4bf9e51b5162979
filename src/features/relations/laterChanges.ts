import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import type { RelationChanges } from "./relationEntry";

/** Few change relations, so that code comes after the start. Nothing is changed while `load` gives nothing. */
export function laterChanges(load: () => Promise<RelationChanges | null>): RelationChanges {
  let loaded: RelationChanges | null = null;
  const changes = async () => {
    try {
      // One object for all of them: it knows what the last try has left.
      loaded ??= await load();
      return loaded;
    } catch (cause) {
      throw new ToldError(translate("Проверьте соединение и попробуйте ещё раз"), { cause });
    }
  };
  return {
    onAddRelation: async (...change) => (await changes())?.onAddRelation(...change),
    onAddBridgeRelation: async (...change) => (await changes())?.onAddBridgeRelation?.(...change),
    onAddChannelRelation: async (...change) => (await changes())?.onAddChannelRelation(...change),
    onCreateAndAddRelation: async (...change) => (await changes())?.onCreateAndAddRelation(...change),
    onRemoveRelation: async (...change) => (await changes())?.onRemoveRelation(...change),
    onRemoveChannelRelation: async (...change) => (await changes())?.onRemoveChannelRelation(...change),
  };
}
