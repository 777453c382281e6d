/** Settings that each app can change. */
export const pageSettings = {
  /**
   * Keys for the usage statistics service, whose address is in the settings of the host page. Without a key, nothing is
   * requested.
   */
  analyticsKeys: { ios: '', others: '' },
}
