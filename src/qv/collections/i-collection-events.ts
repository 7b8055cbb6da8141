/** The events of the keyed object collection and of the first-generation table view. */
export const ICollectionEvents = {
  EVENT_INITIALIZED: 'initialized',
  EVENT_ITEM_ADD: 'add',
  EVENT_ITEM_UPDATE: 'update',
  EVENT_ITEM_REMOVE: 'remove',
  EVENT_ITEM_CHANGE: 'change',
  EVENT_ITEM_RESET: 'reset',
} as const;
