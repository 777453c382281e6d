/** What an app may set for itself. */
export const pageSettings = {
  /** Keys for the usage statistics service, whose address the host page's settings hold. Without one nothing is asked. */
  analyticsKeys: { ios: '', others: '' },
}
