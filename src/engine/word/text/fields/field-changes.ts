/**
 * Counts changes of fields. It is increased whenever a field, a field character or a run with such characters is added
 * to a text, removed from it or marked as removed.
 */
export const fieldChanges = { count: 0 }
