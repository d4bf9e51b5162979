import type { RelationChanges } from "./relationEntry";

/** Few change relations, so that code comes after the start. Nothing is changed while `load` gives nothing. */
export function laterChanges(load: () => Promise<RelationChanges | null>): RelationChanges {
  return {
    onAddRelation: async (...change) => (await load())?.onAddRelation(...change),
    onAddBridgeRelation: async (...change) => (await load())?.onAddBridgeRelation?.(...change),
    onAddChannelRelation: async (...change) => (await load())?.onAddChannelRelation(...change),
    onCreateAndAddRelation: async (...change) => (await load())?.onCreateAndAddRelation(...change),
    onRemoveRelation: async (...change) => (await load())?.onRemoveRelation(...change),
    onRemoveChannelRelation: async (...change) => (await load())?.onRemoveChannelRelation(...change),
  };
}
